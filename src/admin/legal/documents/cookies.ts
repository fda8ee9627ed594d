/*
 * Holds the cookie policy as data: what the website stores in the browser, sorted by whether it is
 * necessary, for analytics or for marketing. Both cookie consents in consentDocumentOf point to
 * this document. The entries are tables that share one row of column names, which
 * LegalDocumentSheet pairs with the cells of each following row.
 */
import type { LegalDocument } from "../legalDocuments";
import { legalHolder as holder } from "../legalHolder";

/**
 * Stands as the first row of both tables, because SectionTable takes the names from there. Each
 * entry needs its five cells in this order. The row for _clsk, for example, reads as Nombre
 * "_clsk", Proveedor "Microsoft Clarity", then its purpose, Duración "1 día" and Categoría
 * "Analítica". A cell left out would move the later ones under the wrong names.
 */
const columns = ["Nombre", "Proveedor", "Finalidad", "Duración", "Categoría"];

/**
 * The names and durations are plain text, and nothing in this file ties them to the code that
 * stores the entries, so a change there has to be repeated here by hand. The first cell of a row
 * must be unique within its table, since it becomes the React key. The marketing section has no
 * table because it says that no such cookie is in use; adding one calls for a table with the
 * shared columns. The last section but one warns against clearing the application's data, a loss
 * that the terms of service describe as well.
 */
export const COOKIES: LegalDocument = {
  type: "cookies",
  summary: `Qué guarda en su navegador el sitio web ${holder.site}, para qué sirve y cómo elegir.`,
  sections: [
    {
      heading: "1. Qué son las cookies y el almacenamiento local",
      paragraphs: [
        "Una cookie es un texto pequeño que un sitio web guarda en su navegador y que este le devuelve en cada visita. El almacenamiento local es parecido, pero no se envía solo: lo lee la propia página.",
        `La aplicación ${holder.brand} usa además el almacenamiento del navegador para trabajar sin internet: guarda allí los registros del negocio, la identidad del equipo y la sesión. Sin eso no puede funcionar.`,
      ],
    },
    {
      heading: "2. Necesarias",
      paragraphs: ["Estas entradas del sitio web están siempre activas."],
      table: [
        columns,
        [
          "zelto_cookie_consent_v1",
          holder.brand,
          "Recordar qué cookies aceptó (almacenamiento local)",
          "Hasta que usted la borre",
          "Necesaria",
        ],
        [
          "zelto_browser_id",
          holder.brand,
          "Número al azar que acompaña a su elección, para poder demostrarla (almacenamiento local)",
          "Hasta que usted la borre",
          "Necesaria",
        ],
      ],
    },
    {
      heading: "3. Analítica",
      paragraphs: [
        "Sirven para saber qué páginas se visitan y qué se puede mejorar. Se cargan solo después de que usted las acepta.",
      ],
      table: [
        columns,
        ["_ga", "Google Analytics", "Distinguir a un visitante de otro", "2 años", "Analítica"],
        ["_ga_<id>", "Google Analytics", "Mantener el estado de la visita", "2 años", "Analítica"],
        ["_clck", "Microsoft Clarity", "Distinguir a un visitante de otro", "1 año", "Analítica"],
        [
          "_clsk",
          "Microsoft Clarity",
          "Unir las páginas de una misma visita",
          "1 día",
          "Analítica",
        ],
        [
          "zelto_bid",
          holder.brand,
          "Relacionar la visita con el negocio que se registra después",
          "400 días",
          "Analítica",
        ],
      ],
    },
    {
      heading: "4. Marketing",
      paragraphs: [
        "Hoy no usamos ninguna cookie de publicidad. La casilla existe por si eso cambia, y aparece sin marcar.",
      ],
    },
    {
      heading: "5. Cómo cambiar su elección",
      paragraphs: [
        "En cada página del sitio web hay un enlace para volver a elegir. Guardamos cada elección con su fecha y la versión de esta política. También puede borrar las cookies desde su navegador.",
        "No borre desde el navegador los datos de la aplicación en un equipo que tiene ventas sin enviar: se perderían.",
      ],
    },
    {
      heading: "6. Referencias legales",
      paragraphs: [
        "Ley de Protección de Datos Personales, Ley N.° 29733, y su Reglamento, Decreto Supremo N.° 016-2024-JUS.",
      ],
    },
  ],
};
