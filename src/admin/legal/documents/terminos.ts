/*
 * Holds the terms of service as data, from what the service offers to how a complaint is made.
 * Accepting them is required in consentItems, so without that tick missingRequiredConsents reports
 * terminos. The record made by buildConsentItems keeps the version from legalDocuments together
 * with the text of the checkbox, not the wording below. An edit here therefore needs a new version
 * there, or the record cannot tell which wording was accepted; the section on changes promises
 * that this is known.
 */
import type { LegalDocument } from "../legalDocuments";
import { legalHolder as holder } from "../legalHolder";

/**
 * The section on data makes the processing agreement and the privacy policy part of these
 * conditions, so a change in either also changes what a business agrees to. Some statements are
 * repeated elsewhere and must stay in step: that unsent records can be lost is also in the cookie
 * policy, and the copy made before deletion is also in the processing agreement. The 15 working
 * days for complaints are separate from the periods of the privacy policy, which concern requests
 * about personal data. No section has a table, so paragraphs alone are drawn under each heading.
 */
export const TERMINOS: LegalDocument = {
  type: "terminos",
  summary: `Estas son las condiciones con las que un negocio usa ${holder.brand}. Al crear una cuenta, usted las acepta en nombre de su negocio.`,
  sections: [
    {
      heading: "1. Quién presta el servicio",
      paragraphs: [
        `${holder.brand} es un servicio de ${holder.name}, con RUC ${holder.ruc} y domicilio en ${holder.address}. Puede escribirnos a ${holder.contactEmail}.`,
      ],
    },
    {
      heading: "2. Qué es el servicio",
      paragraphs: [
        `${holder.brand} es un sistema de punto de venta, inventario y facturación electrónica para negocios del Perú. Funciona en el navegador, en la aplicación de escritorio y en Android.`,
        "Incluye un asistente que responde preguntas con las cifras de su tienda. Sus respuestas son orientativas y pueden tener errores: no reemplazan a su contador ni a su propio criterio.",
        "Los módulos disponibles dependen de lo que su negocio tenga activado.",
      ],
    },
    {
      heading: "3. La cuenta y sus usuarios",
      paragraphs: [
        "Quien registra el negocio es su primer administrador. Él decide quién más entra, con qué rol y qué puede hacer, y qué equipos trabajan con los datos del negocio.",
        "Cada persona usa su propia clave y no la comparte. El negocio responde por lo que hacen sus usuarios. Si pierde un equipo o una persona deja el negocio, revoque el equipo o elimine al usuario cuanto antes.",
        "Los datos con los que se registra deben ser ciertos y estar al día.",
      ],
    },
    {
      heading: "4. Trabajo sin internet y disponibilidad",
      paragraphs: [
        "Cada caja guarda los registros del negocio en el propio equipo y sigue vendiendo sin internet. Cuando vuelve la conexión, envía lo pendiente y recibe lo que cambió en los demás equipos.",
        "Lo que un equipo aún no envió existe solo en ese equipo. Si se daña, se pierde o se borran los datos de su navegador antes de enviarlo, no podemos recuperarlo. El estado de la sincronización se ve siempre en la pantalla.",
        "Trabajamos para que el servicio esté disponible todo el tiempo, pero puede interrumpirse por mantenimiento o por causas ajenas a nosotros, como fallas de internet, de energía o de los sistemas de la SUNAT.",
      ],
    },
    {
      heading: "5. Obligaciones tributarias del negocio",
      paragraphs: [
        "El negocio es el emisor de sus comprobantes y el responsable de sus impuestos ante la SUNAT. Le corresponde revisar su RUC, sus series, sus precios, la tasa del IGV y que cada comprobante haya sido aceptado dentro del plazo.",
        "Una nota de venta es un documento interno y no reemplaza a una boleta ni a una factura. Los comprobantes hechos en modo de prueba no tienen valor tributario.",
      ],
    },
    {
      heading: "6. Los datos del negocio y de sus clientes",
      paragraphs: [
        "Los datos que el negocio registra son del negocio. Los usamos solo para prestarle el servicio.",
        "El Acuerdo de Encargo de Tratamiento dice cómo cuidamos los datos de sus clientes, proveedores y trabajadores. La Política de Privacidad dice qué hacemos con los datos de quienes abren una cuenta. Ambos forman parte de estas condiciones.",
      ],
    },
    {
      heading: "7. Propiedad intelectual",
      paragraphs: [
        `El programa, su diseño y la marca ${holder.brand} pertenecen a ${holder.name} o a quienes le dieron licencia. Mientras use el servicio, su negocio tiene permiso para usarlos en su propia actividad. No puede revenderlos, copiarlos ni intentar entrar a datos de otros negocios.`,
      ],
    },
    {
      heading: "8. Límite de responsabilidad",
      paragraphs: [
        "Respondemos por los daños que causemos con dolo o culpa inexcusable. No respondemos por datos mal registrados, por claves compartidas, por equipos dañados con información sin enviar ni por multas que nazcan de obligaciones del propio negocio.",
        "Nada de lo escrito aquí quita los derechos que la ley da a los consumidores.",
      ],
    },
    {
      heading: "9. Fin del servicio y exportación de datos",
      paragraphs: [
        `El negocio puede dejar el servicio cuando quiera, escribiendo a ${holder.contactEmail}. Antes de borrar un negocio se genera una copia con sus registros, que se entrega en un archivo.`,
        "Podemos suspender una cuenta que incumpla estas condiciones o ponga en riesgo a otros. Avisaremos antes, salvo que el daño sea inmediato, y el negocio podrá pedir su copia.",
        "El negocio debe conservar por su cuenta sus comprobantes y registros durante el plazo que fija la ley.",
      ],
    },
    {
      heading: "10. Cambios de estas condiciones",
      paragraphs: [
        "Cada texto publicado lleva su versión, y guardamos cuál aceptó usted. Si un cambio afecta sus derechos u obligaciones, le avisaremos por correo o dentro de la aplicación antes de que rija.",
      ],
    },
    {
      heading: "11. Ley aplicable y reclamos",
      paragraphs: [
        "Estas condiciones se rigen por las leyes del Perú. Los desacuerdos que no resolvamos conversando los verán los jueces que correspondan según la ley.",
        `Puede presentar un reclamo o una queja en el Libro de Reclamaciones virtual de ${holder.site} o escribir a ${holder.complaintsEmail}. Respondemos en un plazo máximo de 15 días hábiles.`,
      ],
    },
    {
      heading: "12. Referencias legales",
      paragraphs: [
        "Código Civil, Decreto Legislativo N.° 295. Código de Protección y Defensa del Consumidor, Ley N.° 29571. Reglamento del Libro de Reclamaciones, Decreto Supremo N.° 011-2011-PCM. Ley sobre el Derecho de Autor, Decreto Legislativo N.° 822. Ley Marco de Comprobantes de Pago, Decreto Ley N.° 25632.",
      ],
    },
  ],
};
