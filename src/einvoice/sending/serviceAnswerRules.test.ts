/*
 * Pins down how an HTTP status and a body become the result that the outbox acts on. When
 * draining, "unavailable" schedules another attempt and holds back the store's other documents,
 * whereas "invalid" marks the entry FAILED, unless a `countingNumber` gives it a new number to go
 * on with.
 */
import { expect, test } from "vitest";
import { parseSunatResponse } from "./serviceAnswerRules";

const receipt = { status: "TICKET_PENDING", digest_value: "abc=", qr_text: "20|03|" };

// A 200 alone doesn't mean delivered: an unknown status or a blank `qr_text` gives "unavailable",
// so the document is tried again. Of the wrong fields, the empty one is dropped and the others are
// joined with semicolons after the message.
test.each<[string, number, unknown, object]>([
  [
    "a document on its way",
    202,
    receipt,
    {
      kind: "delivered",
      receipt: { status: "TICKET_PENDING", digestValue: "abc=", qrText: "20|03|" },
    },
  ],
  [
    "a document that the test service accepted",
    200,
    {
      ...receipt,
      status: "ACCEPTED",
      is_test: true,
      sunat_response: { code: "0", description: "Aceptada" },
    },
    {
      kind: "delivered",
      receipt: {
        status: "ACCEPTED",
        digestValue: "abc=",
        qrText: "20|03|",
        responseCode: "0",
        responseDescription: "Aceptada",
        isTest: true,
      },
    },
  ],
  [
    "an unknown status",
    200,
    { ...receipt, status: "OK" },
    { kind: "unavailable", message: "Respuesta incompleta del servicio de facturacion" },
  ],
  [
    "no code",
    200,
    { ...receipt, qr_text: " " },
    { kind: "unavailable", message: "Respuesta incompleta del servicio de facturacion" },
  ],
  [
    "a proxy's page",
    502,
    undefined,
    { kind: "unavailable", message: "Servicio de facturacion respondio 502" },
  ],
  [
    "a sentence",
    503,
    { error: "Sin certificado" },
    { kind: "unavailable", message: "Sin certificado" },
  ],
  [
    "fields that are wrong",
    422,
    {
      error: {
        message: "Datos invalidos",
        fields: { ruc: "RUC errado", name: "", line: "Sin lineas" },
      },
    },
    { kind: "invalid", message: "Datos invalidos: RUC errado; Sin lineas" },
  ],
  [
    "another credit note",
    409,
    { error: "Ya anulada", credit_note: { series: "B7AA", correlative: 8 } },
    { kind: "invalid", message: "Ya anulada", countingNumber: { series: "B7AA", correlative: 8 } },
  ],
])("reads %s", (_case, status, body, result) => {
  // `toEqual` ignores properties that are undefined, so a row needn't list optional fields that
  // the answer lacks.
  expect(parseSunatResponse(status, body)).toEqual(result);
});
