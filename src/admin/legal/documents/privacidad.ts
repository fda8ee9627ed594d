/*
 * Holds the privacy policy as data: which personal data is asked of people who open an account,
 * for what purpose, who else handles it, and how they can decide about it. Two consents lead here,
 * privacidad and marketing, so buildConsentItems stores this document's version for both. That
 * version lives in legalDocuments and does not follow from the text. Whoever changes the wording
 * has to raise it there, or later consents will carry the same version as those given to the
 * earlier wording.
 */
import type { LegalDocument } from "../legalDocuments";
import { legalHolder as holder } from "../legalHolder";

/**
 * The two tables differ in width: four columns for the occasions on which data is collected, three
 * for the providers. Each has its names in its own first row, and each later row needs as many
 * cells in the same order. The row "Microsoft", for instance, shows its purpose under Finalidad
 * and "Estados Unidos" under País. The first cell is also the React key, so a provider with two
 * purposes gets one row naming both, as Google does. Periods such as 20 and 10 working days, and
 * the five wrong passwords, are typed into the sentences and follow no setting.
 */
export const PRIVACIDAD: LegalDocument = {
  type: "privacidad",
  summary: `Aquí explicamos qué datos personales pide ${holder.brand} a quienes abren una cuenta o trabajan con ella, para qué los usa y cómo puede usted decidir sobre ellos.`,
  sections: [
    {
      heading: "1. Titular del banco de datos",
      paragraphs: [
        `El titular es ${holder.name}, con RUC ${holder.ruc} y domicilio en ${holder.address}. Para todo lo relacionado con sus datos escriba a ${holder.privacyEmail}.`,
        "Los datos que un negocio registra de sus clientes, proveedores y trabajadores son responsabilidad de ese negocio. Nosotros los tratamos por encargo suyo, según el Acuerdo de Encargo de Tratamiento.",
      ],
    },
    {
      heading: "2. Qué datos pedimos y para qué",
      paragraphs: [
        "Pedimos solo lo necesario en cada ocasión. Las claves se guardan como un resumen del que no se puede volver a obtener la clave.",
      ],
      table: [
        ["Ocasión", "Datos", "Finalidad", "Base legal"],
        [
          "Registro de un negocio",
          "Nombre, apellido, correo, celular, clave, nombre y rubro del negocio",
          "Crear la cuenta y el negocio, confirmar el correo y ayudarle a empezar por WhatsApp",
          "Ejecución del contrato",
        ],
        [
          "Ingreso con Google",
          "Nombre y correo de su cuenta de Google",
          "Reconocerle sin otra clave",
          "Ejecución del contrato",
        ],
        [
          "Ingreso y uso de un equipo",
          "Identificador y nombre del equipo, sistema, navegador y última conexión",
          "Que solo trabajen los equipos que el negocio autorizó y avisar si su cuenta se abre en otro",
          "Ejecución del contrato",
        ],
        [
          "Funcionamiento de la aplicación",
          "Versión instalada, cantidad de registros por enviar y mensajes de error con el negocio y la pantalla donde ocurrieron",
          "Descubrir ventas sin enviar y corregir fallas",
          "Interés legítimo",
        ],
        [
          "Aceptación de documentos",
          "Casillas marcadas, su texto, su versión y la fecha",
          "Demostrar qué aceptó usted",
          "Obligación legal",
        ],
        [
          "Consultas y reclamos",
          "Datos de contacto y lo que usted nos cuente",
          "Responderle",
          "Obligación legal",
        ],
      ],
    },
    {
      heading: "3. Finalidades opcionales",
      paragraphs: [
        "Solo si usted lo acepta, le enviamos novedades y ofertas por correo o WhatsApp, y medimos las visitas del sitio web con cookies de analítica. Puede usar el servicio igual si no lo acepta.",
        `Retire su permiso cuando quiera: para las novedades, escribiendo a ${holder.privacyEmail}; para las cookies, desde cualquier página del sitio web. Si quien entra es administrador de un negocio y aceptó la analítica, relacionamos esa visita con su negocio.`,
      ],
    },
    {
      heading: "4. Quiénes tratan los datos con nosotros",
      paragraphs: [
        `Trabajamos con proveedores que solo pueden usar los datos para prestarnos su servicio. No vendemos datos personales. La relación con el nombre y el país exacto de cada proveedor vigente se pide a ${holder.privacyEmail}.`,
      ],
      table: [
        ["Proveedor", "Finalidad", "País"],
        [
          "Alojamiento de la base de datos y del ingreso",
          "Guardar las cuentas y los registros que envían los equipos",
          "Perú o el país del centro de datos contratado",
        ],
        [
          "Envío de correos",
          "Mandar códigos, invitaciones y enlaces para cambiar la clave",
          "Perú o el país del centro de datos contratado",
        ],
        [
          "Google",
          "Ingreso con Google y analítica del sitio web, si usted los usa",
          "Estados Unidos",
        ],
        ["Microsoft", "Analítica del sitio web, si usted la acepta", "Estados Unidos"],
        [
          "Registro de errores y avisos al equipo técnico",
          "Enterarnos de las fallas de la aplicación",
          "Perú o el país del centro de datos contratado",
        ],
        ["SUNAT", "Recibir los comprobantes electrónicos que emite el negocio", "Perú"],
      ],
    },
    {
      heading: "5. Cuánto tiempo guardamos los datos",
      paragraphs: [
        "Guardamos los datos de la cuenta mientras exista. Cuando se cierra, conservamos solo lo que la ley exige o lo necesario para responder un reclamo, y durante ese plazo.",
        "La aplicación guarda además una copia de los registros del negocio en cada equipo autorizado. Cuando un administrador revoca un equipo, esa copia se borra en cuanto el equipo se conecta y no le queda nada por enviar.",
      ],
    },
    {
      heading: "6. Sus derechos",
      paragraphs: [
        `Usted puede pedir que le informemos qué datos suyos tenemos, que se los entreguemos, que los corrijamos o eliminemos, y oponerse a un uso. Escriba a ${holder.privacyEmail} e indique su nombre y qué solicita; podemos pedirle que demuestre quién es. Respondemos en un máximo de 20 días hábiles si pide acceso a sus datos y de 10 días hábiles en los demás casos.`,
        "Si no queda conforme, puede reclamar ante la Autoridad Nacional de Protección de Datos Personales, del Ministerio de Justicia y Derechos Humanos.",
      ],
    },
    {
      heading: "7. Seguridad",
      paragraphs: [
        "Los datos viajan cifrados entre los equipos y nuestros servidores. Cada equipo debe ser autorizado, cada persona ve lo que su rol permite, y cinco claves equivocadas seguidas bloquean el ingreso por unos minutos.",
        "Los registros guardados en un equipo dependen también de cómo lo cuide el negocio: protéjalo con una clave propia y no lo preste con la sesión abierta.",
      ],
    },
    {
      heading: "8. Oficial de datos personales",
      paragraphs: [
        `Nuestro oficial de datos personales atiende sus consultas en ${holder.privacyEmail}.`,
      ],
    },
    {
      heading: "9. Referencias legales",
      paragraphs: [
        "Ley de Protección de Datos Personales, Ley N.° 29733, y su Reglamento, Decreto Supremo N.° 016-2024-JUS.",
      ],
    },
  ],
};
