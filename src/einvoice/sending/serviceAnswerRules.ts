import type { IsoTime } from "#core/db/records/ids";
import type { SunatStatus } from "#core/db/records/sale";

/** What the e-invoicing service made of a document. */
export type ServiceResult =
  | { readonly kind: "delivered"; readonly receipt: ServiceReceipt }
  /** Never to be sent again like this. `countingNumber`: another credit note of this sale came first. */
  | {
      readonly kind: "invalid";
      readonly message: string;
      readonly countingNumber?: CountingNumber | undefined;
    }
  /** Later it may go through. */
  | { readonly kind: "unavailable"; readonly message: string };

export interface ServiceReceipt {
  readonly status: DeliveredStatus;
  readonly digestValue: string;
  readonly qrText: string;
  readonly responseCode?: string;
  readonly responseDescription?: string;
  /** Only the authority's test service has seen it. */
  readonly isTest?: true;
}

interface CountingNumber {
  readonly series: string;
  readonly correlative: number;
}

const sunatDeliveredStatuses = [
  "SIGNED_PENDING_SEND",
  "PENDING_RETRY",
  "TICKET_PENDING",
  "ACCEPTED",
  "ACCEPTED_WITH_WARNINGS",
  "REJECTED_BY_SUNAT",
  "SIMULADO",
] as const;
export type DeliveredStatus = (typeof sunatDeliveredStatuses)[number];

export function parseSunatResponse(httpStatus: number, body: unknown): ServiceResult {
  const answer = asObject(body);
  if (httpStatus === 200 || httpStatus === 202) return parseReceipt(answer);
  const message = serviceErrorMessage(
    answer.error,
    `Servicio de facturacion respondio ${httpStatus}`,
  );
  return httpStatus === 409 || httpStatus === 422
    ? { kind: "invalid", message, countingNumber: parseCountingNumber(answer.credit_note) }
    : { kind: "unavailable", message };
}

function parseReceipt(answer: AnswerObject): ServiceResult {
  const { digest_value: digestValue, qr_text: qrText } = answer;
  const status = sunatDeliveredStatuses.find((known) => known === answer.status);
  if (!status || !isText(digestValue) || !isText(qrText)) {
    const message = "Respuesta incompleta del servicio de facturacion";
    return { kind: "unavailable", message };
  }
  const { code, description } = asObject(answer.sunat_response);
  return {
    kind: "delivered",
    receipt: {
      status,
      digestValue,
      qrText,
      ...(isText(code) && { responseCode: code }),
      ...(isText(description) && { responseDescription: description }),
      ...(answer.is_test === true && { isTest: true }),
    },
  };
}

function parseCountingNumber(value: unknown): CountingNumber | undefined {
  const { series, correlative } = asObject(value);
  return isText(series) && Number.isSafeInteger(correlative)
    ? { series, correlative: Number(correlative) }
    : undefined;
}

/** The sentence of a refusal: a text, or an object with a message and what is wrong with each field. */
export function serviceErrorMessage(error: unknown, fallback: string): string {
  if (typeof error === "string") return error;
  const { message, fields } = asObject(error);
  const base = isText(message) ? message : fallback;
  const problems = Object.values(asObject(fields)).filter(Boolean).map(String);
  return problems.length > 0 ? `${base}: ${problems.join("; ")}` : base;
}

type AnswerObject = Readonly<Record<string, unknown>>;

/** What isn't a plain object has nothing to say. */
export const asObject = (value: unknown): AnswerObject =>
  typeof value === "object" && value !== null && !Array.isArray(value)
    ? (value as AnswerObject)
    : {};

const isText = (value: unknown): value is string =>
  typeof value === "string" && value.trim() !== "";

/** What a sale shows of an answer, and whether another one is still to come. */
export function mapReceiptStatus(status: DeliveredStatus): {
  readonly sunatStatus: SunatStatus;
  readonly isFinal: boolean;
} {
  const sunatStatus = finalStatuses[status];
  return sunatStatus ? { sunatStatus, isFinal: true } : { sunatStatus: "ENVIADO", isFinal: false };
}

const finalStatuses: Readonly<Record<DeliveredStatus, SunatStatus | undefined>> = {
  ACCEPTED: "ACEPTADO",
  ACCEPTED_WITH_WARNINGS: "OBSERVADO",
  REJECTED_BY_SUNAT: "RECHAZADO",
  SIMULADO: "SIMULADO",
  SIGNED_PENDING_SEND: undefined,
  PENDING_RETRY: undefined,
  TICKET_PENDING: undefined,
};

/** The document counts for nothing, and nobody sends it again by itself. */
export const isRefused = (status: SunatStatus | undefined): boolean =>
  status === "RECHAZADO" || status === "EXCEPCION";

const sunatRetrySchedule = [1, 2, 5, 15, 30, 60]; // minutes

/** When to ask again after so many attempts. There is no last one. */
export function nextAttemptTime(attempts: number, now: number): IsoTime {
  const step = Math.min(Math.max(attempts, 1), sunatRetrySchedule.length);
  return new Date(now + (sunatRetrySchedule[step - 1] ?? 60) * 60_000).toISOString();
}
