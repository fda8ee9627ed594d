/*
 * Holds the data processing agreement as data: the business decides about the personal data it
 * records, and the holder handles that data on its behalf. No consent box points to this text
 * through consentDocumentOf. It reaches the business through the terms of service, which name it
 * as part of their conditions, and the privacy policy refers to it too. Both name it by its
 * Spanish title in running text, so a new title has to be carried over there by hand.
 */
import type { LegalDocument } from "../legalDocuments";
import { legalHolder as holder } from "../legalHolder";

/**
 * Several promises here describe how the application behaves, such as read-only support access and
 * a revoked device erasing its copy once nothing is left to send. They are fixed sentences, so a
 * change in that behaviour needs a change here. The revoked device and the suppliers also appear
 * in the privacy policy, and the copy made before a business is deleted also appears in the terms;
 * keep those passages in agreement. The one table has two columns, with their names in its first
 * row, and SectionTable draws it after the section's paragraph.
 */
export const ENCARGO: LegalDocument = {
  type: "encargo",
  summary: `Cómo trata ${holder.brand} los datos de clientes, proveedores y trabajadores que cada negocio guarda en el sistema.`,
  sections: [
    {
      heading: "1. Quién decide y quién trata los datos",
      paragraphs: [
        "El negocio decide qué datos guarda de sus clientes, proveedores y trabajadores y para qué: es el titular de ese banco de datos. Le corresponde informar a esas personas y tener una base legal para usar sus datos.",
        `${holder.name} es el encargado: trata esos datos solo para que el negocio pueda usar el servicio.`,
        "Son, según lo que el negocio registre: nombres, documentos de identidad, teléfonos, correos y direcciones; compras, pagos y deudas; y de los trabajadores, además, su rol, sus permisos, sus turnos y las operaciones que hicieron.",
      ],
    },
    {
      heading: "2. Qué puede hacer el encargado",
      paragraphs: [
        "Guardar los datos, sincronizarlos entre los equipos que el negocio autorizó, emitir y enviar los comprobantes, y atender los pedidos de ayuda del negocio. No los usa para fines propios ni los entrega a terceros, salvo a los subencargados de este acuerdo o cuando una autoridad lo exige conforme a ley.",
        "Para dar soporte, el personal de la plataforma puede abrir un negocio en modo de solo lectura: ve sus pantallas, pero no cambia sus registros.",
        "El negocio puede compartir un comprobante con un enlace. Lo abre quien conozca el enlace, sin clave.",
      ],
    },
    {
      heading: "3. Medidas de seguridad",
      paragraphs: [
        "Los datos viajan cifrados. Un equipo solo recibe datos del negocio que lo autorizó, y el servidor revisa cada envío. Los permisos dependen del rol de cada persona. Las claves se guardan como un resumen del que no se pueden recuperar, y la de un administrador no sale en esa forma hacia otros equipos.",
        "El teléfono de un mozo guarda solo lo que necesita para atender mesas. Un equipo revocado borra su copia de los datos cuando se conecta y no le queda nada por enviar.",
        "Todo el personal del encargado que puede ver datos está obligado a mantenerlos en reserva, también cuando deja de trabajar con él.",
      ],
    },
    {
      heading: "4. Subencargados",
      paragraphs: [
        `El negocio autoriza a trabajar con estos servicios. La relación con el nombre y el país de cada proveedor vigente se pide a ${holder.privacyEmail}. Si se agrega o cambia uno, se avisará antes, y el negocio podrá oponerse y dejar el servicio.`,
      ],
      table: [
        ["Servicio", "Qué trata"],
        ["Alojamiento de la base de datos", "Todos los registros que envían los equipos"],
        ["Envío de correos", "Correo y nombre de administradores y jefes"],
        [
          "Facturación electrónica",
          "Los datos que lleva cada comprobante, que se envían a la SUNAT",
        ],
        [
          "Asistente y lectura de facturas, cuando el negocio los usa",
          "La pregunta con las cifras de la tienda, que llevan los nombres de los cajeros y de los cinco clientes que más tiempo deben, y las fotos de facturas de proveedores",
        ],
        ["Registro de errores", "Mensajes técnicos con el negocio y la pantalla donde ocurrieron"],
      ],
    },
    {
      heading: "5. Incidentes",
      paragraphs: [
        "Si los datos de un negocio se pierden, se alteran o quedan a la vista de quien no debe, le avisaremos sin demora, y a más tardar 48 horas después de saberlo, con lo que ocurrió, los datos afectados y lo que hicimos. Le ayudaremos a informar a la autoridad y a las personas cuando corresponda.",
      ],
    },
    {
      heading: "6. Pedidos de las personas",
      paragraphs: [
        "Cuando un cliente, proveedor o trabajador pide ver, corregir o eliminar sus datos, responde el negocio, que puede hacerlo desde el propio sistema. Si el pedido nos llega a nosotros, se lo pasaremos y le ayudaremos a cumplirlo.",
      ],
    },
    {
      heading: "7. Fin del servicio",
      paragraphs: [
        "Antes de borrar un negocio se genera y entrega una copia de sus registros. Después se eliminan del servicio, salvo lo que la ley obliga a conservar, que queda bloqueado para cualquier otro uso.",
        "Las copias que sigan en los equipos del negocio quedan a cargo del negocio.",
      ],
    },
    {
      heading: "8. Referencias legales",
      paragraphs: [
        "Ley de Protección de Datos Personales, Ley N.° 29733, y su Reglamento, Decreto Supremo N.° 016-2024-JUS, en lo que toca al encargo de tratamiento.",
      ],
    },
  ],
};
