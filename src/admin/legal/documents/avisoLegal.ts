/*
 * Holds the legal notice of the website as plain data: who runs it, how it may be used and who
 * owns its content. The owner's details come from legalHolder and are filled in once, when the
 * module loads.
 */
import type { LegalDocument } from "../legalDocuments";
import { legalHolder as holder } from "../legalHolder";

/**
 * No version is kept here. LegalDocumentSheet takes it from legalDocuments, so editing the wording
 * does not change the version shown. Heading numbers are typed by hand, and a section put in the
 * middle means renumbering those after it. The texts with holder values need backticks; in
 * ordinary quotes the placeholder itself would be shown.
 */
export const AVISO_LEGAL: LegalDocument = {
  type: "aviso_legal",
  summary: `Quién está detrás de ${holder.site} y con qué reglas se usa el sitio web.`,
  sections: [
    {
      heading: "1. Quién presta el servicio",
      paragraphs: [
        `${holder.brand} y este sitio web son de ${holder.name}, con RUC ${holder.ruc} y domicilio en ${holder.address}.`,
        `Consultas: ${holder.contactEmail}. Reclamos: ${holder.complaintsEmail}, o el Libro de Reclamaciones virtual, que está en cada página del sitio web.`,
      ],
    },
    {
      heading: "2. Uso del sitio web",
      paragraphs: [
        "Puede visitar el sitio web sin registrarse. La información que contiene es general: puede cambiar y no reemplaza la asesoría de un contador o abogado.",
        "No está permitido usarlo para dañar el servicio, entrar a cuentas ajenas ni copiar sus datos de forma masiva. Los enlaces a otros sitios se ofrecen por comodidad y no respondemos por su contenido.",
      ],
    },
    {
      heading: "3. Propiedad intelectual",
      paragraphs: [
        `Los textos, imágenes y diseños del sitio web y la marca ${holder.brand} pertenecen a ${holder.name} o a quienes le dieron licencia. Puede citarlos si menciona su origen; para cualquier otro uso, pida permiso.`,
      ],
    },
    {
      heading: "4. Referencias legales",
      paragraphs: [
        "Código de Protección y Defensa del Consumidor, Ley N.° 29571. Reglamento del Libro de Reclamaciones, Decreto Supremo N.° 011-2011-PCM. Ley sobre el Derecho de Autor, Decreto Legislativo N.° 822.",
      ],
    },
  ],
};
