import { createHash } from "node:crypto";
import { openApart } from "../openApart";
import { BillingError } from "./billingError";

/** What a company signs with. */
export interface Certificate {
  /** DER in base64. */
  readonly certificate: string;
  readonly sha256: string;
  readonly expiresAt: string;
  /** PKCS#8 in base64. */
  readonly privateKey: string;
  /** Whom it was issued to, in one text. */
  readonly holder: string;
}

type Answer =
  Omit<Certificate, "sha256"> | { readonly problem: "FILE" | "PASSWORD" | "KEY" | "CERTIFICATE" };

const problems = {
  FILE: "El archivo no es un certificado .pfx o .p12.",
  KEY: "El certificado debe traer su clave privada, de tipo RSA.",
  CERTIFICATE: "El archivo no trae el certificado de su clave privada.",
};
const largestFile = 200_000;

/** Opens a .pfx or .p12 file, of old and new programs alike. */
export async function openCertificate(
  file: string,
  password: string,
  now: Date,
): Promise<Certificate> {
  const answer: Answer =
    file.length > largestFile ? { problem: "FILE" } : await read(file, password);
  if ("problem" in answer) {
    if (answer.problem !== "PASSWORD") throw new BillingError(422, problems[answer.problem]);
    throw new BillingError(422, "No se pudo abrir el certificado", {
      certificate_password: "la contraseña no es la del archivo.",
    });
  }
  if (Date.parse(answer.expiresAt) <= now.getTime()) {
    throw new BillingError(422, "El certificado ya venció. Suba uno vigente.");
  }
  const sha256 = createHash("sha256").update(Buffer.from(answer.certificate, "base64"));
  return { ...answer, sha256: sha256.digest("hex") };
}

async function read(file: string, password: string): Promise<Answer> {
  const script = "backend/server/billing/certificateReader.mjs";
  return ((await openApart(script, { file, password })) as Answer | null) ?? { problem: "FILE" };
}
