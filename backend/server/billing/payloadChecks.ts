import { isValidIsoDay } from "#core/calendar";
import { isValidIgvRate } from "#einvoice/igvScheduleRules";
import type { CreditNotePayload, InvoicePayload } from "#einvoice/payloadRules";
import { withoutControls } from "#einvoice/xmlRules";
import { BillingError } from "./billingError";

type Payload = InvoicePayload | CreditNotePayload;
type Input = Readonly<Record<string, unknown>>;

const mostLines = 1000;

/** A document as a till hands it in, or a refusal that names what can never pass. */
export function checkPayload(body: unknown): Payload {
  const input = asInput(body);
  const problems: Record<string, string> = {};
  /** The text of a field, where it has the form that it must have. */
  const read = (from: Input, field: string, form: RegExp, place = ""): string => {
    const value = from[field];
    const text = typeof value === "string" ? clean(value) : "";
    if (!form.test(text)) problems[`${place}${field}`] = `${place}${field} no es válido.`;
    return text;
  };
  const customer = asInput(input.customer);
  const lines = Array.isArray(input.items) ? input.items.slice(0, mostLines + 1) : [];
  if (lines.length === 0 || lines.length > mostLines) problems.items = "las líneas no son válidas.";
  const documentType = read(input, "document_type", /^(01|03|07)$/) as Payload["document_type"];
  const correlative = Number(input.correlative);
  if (!Number.isInteger(correlative) || correlative < 1 || correlative > 99_999_999) {
    problems.correlative = "el número no es válido.";
  }

  const document = {
    company_id: read(input, "company_id", anyText),
    idempotency_key: read(input, "idempotency_key", /^(sale|note)-.{1,100}$/),
    series: read(
      input,
      "series",
      documentType === "01" ? /^[FS][0-9A-Z]{3}$/ : /^[BFS][0-9A-Z]{3}$/,
    ),
    correlative,
    issue_date: read(input, "issue_date", /^\d{4}-\d{2}-\d{2}$/),
    issue_time: read(input, "issue_time", /^\d{2}:\d{2}:\d{2}$/),
    currency: read(input, "currency", /^PEN$/) as "PEN",
    customer: {
      document_type: read(customer, "document_type", /^[1467-]$/, "customer.") as "1",
      document_number: read(customer, "document_number", /^[0-9A-Z]{1,15}$/, "customer."),
      name: read(customer, "name", anyText, "customer."),
    },
    items: lines.map((line, index) => {
      const item = asInput(line);
      const place = `items.${index + 1}.`;
      const discount =
        item.discount === undefined ? undefined : read(item, "discount", amount, place);
      const productCode = item.sunat_product_code;
      return {
        code: read(item, "code", /^.{0,30}$/, place),
        description: read(item, "description", anyText, place),
        unit: read(item, "unit", /^(NIU|ZZ)$/, place) as "NIU",
        quantity: read(item, "quantity", /^\d{1,9}(\.\d{1,10})?$/, place),
        unit_price_with_tax: read(item, "unit_price_with_tax", amount, place),
        amount_with_tax: read(item, "amount_with_tax", amount, place),
        ...(discount !== undefined && { discount }),
        affectation_code: read(item, "affectation_code", /^10$/, place),
        ...(typeof productCode === "string" && { sunat_product_code: clean(productCode) }),
      };
    }),
    pos_total: read(input, "pos_total", amount),
    igv_rate: read(input, "igv_rate", /^\d{1,2}(\.\d{1,2})?$/),
    payment: {
      method: read(asInput(input.payment), "method", /^CONTADO$/, "payment.") as "CONTADO",
    },
  };
  if (!isValidIsoDay(document.issue_date)) problems.issue_date = "la fecha no es válida.";
  if (!isValidIgvRate(document.igv_rate)) problems.igv_rate = "el IGV no es válido.";

  const reference = asInput(input.reference);
  const place = "reference.";
  const payload: Payload =
    documentType === "07"
      ? {
          ...document,
          document_type: documentType,
          reference: {
            document_type: read(reference, "document_type", /^0[13]$/, place) as "01",
            document_number: read(reference, "document_number", /^[BF][0-9A-Z]{3}-\d{1,8}$/, place),
            reason_code: read(reference, "reason_code", /^01$/, place) as "01",
            reason_description: read(reference, "reason_description", anyText, place),
          },
        }
      : { ...document, document_type: documentType };
  if (Object.keys(problems).length === 0) return payload;
  throw new BillingError(422, "El comprobante llegó incompleto", problems);
}

const anyText = /^.{1,500}$/s;
const amount = /^\d{1,12}\.\d{2}$/;

/** A line break inside a name would read otherwise once the document is opened again. */
const clean = (text: string): string => withoutControls(text).replace(/\s+/g, " ").trim();

const asInput = (value: unknown): Input =>
  typeof value === "object" && value !== null ? (value as Input) : {};
