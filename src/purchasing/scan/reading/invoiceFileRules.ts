import { largestInvoiceFile } from "./invoiceScanRules";

/** Why a file can't be sent: it is something else, too heavy, or broken. */
export type FileRefusal = keyof typeof fileRefusalTexts;

export const fileRefusalTexts = {
  TYPE: "Usa una foto JPEG, PNG o WebP, o un PDF de una página.",
  SIZE: "El archivo es muy pesado. Toma la foto de nuevo o usa un PDF de menos de 4 MB.",
  DECODE: "No se pudo abrir la imagen. Prueba con otra foto.",
} as const;

/** A photo is made smaller before it is sent. */
const largestPhoto = 30 * 1024 * 1024;

const photoTypes = ["image/jpeg", "image/png", "image/webp"];

/** For a file chooser. */
export const invoiceFileAccept = [...photoTypes, "application/pdf"].join(",");

export function classifyInvoiceFile(type: string, size: number): "PDF" | "IMAGE" | "SIZE" | "TYPE" {
  if (type === "application/pdf") return size <= largestInvoiceFile ? "PDF" : "SIZE";
  if (!photoTypes.includes(type)) return "TYPE";
  return size <= largestPhoto ? "IMAGE" : "SIZE";
}
