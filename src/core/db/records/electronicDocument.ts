import type { IsoTime, SaleId, TenantId } from "./ids";

/** An electronic document on its way to the tax authority. Never leaves the device as a record. */
export interface SunatOutboxEntry {
  /** "sale-" or "note-" and the sale's id: a sale has at most one of each. */
  readonly id: string;
  readonly tenantId: TenantId;
  readonly saleId: SaleId;
  readonly documentType?: "NOTA_CREDITO";
  readonly idempotencyKey: string;
  readonly series: string;
  readonly correlative: number;
  readonly status: "SIGNING" | "PENDING" | "AWAITING_RESULT" | "DONE" | "FAILED";
  readonly attempts: number;
  readonly nextAttemptAt: IsoTime;
  readonly createdAt: IsoTime;
  readonly lastError?: string;
  readonly signedXml?: string;
  readonly signedPayload?: string;
  /** The state that the backend has a copy of; empty before the first one. Simulated documents have none. */
  readonly backupKey?: string;
}

/** Who issues a document, as it stands in it. */
export interface SigningKeyIssuer {
  readonly ruc: string;
  readonly legal_name: string;
  readonly trade_name: string | null;
  readonly address_line: string;
  readonly ubigeo: string;
  readonly department: string;
  readonly province: string;
  readonly district: string;
  readonly establishment_code: string;
  readonly igv_rate: string;
}
