import type { Cents } from "../money/cents";
import type { IsoTime, ProductId, RawMaterialId, TenantId, UserId } from "./ids";
import type { PurchaseReceiptItem } from "./purchase";

/** How sure the reader is. */
export type ScanConfidence = "LOW" | "MEDIUM" | "HIGH";

export type ScannedDocumentType =
  "FACTURA" | "BOLETA" | "GUIA" | "NOTA_VENTA" | "NOTA_CREDITO" | "OTRO";

/** One page of a supplier's invoice as it was read. Amounts are decimal texts; what wasn't read is empty. */
export interface InvoiceScan {
  readonly supplierRuc: string;
  readonly supplierName: string;
  readonly documentType: ScannedDocumentType;
  readonly series: string;
  readonly number: string;
  /** YYYY-MM-DD */
  readonly issueDate: string;
  /** "USD" marks an invoice in dollars. */
  readonly currency: string;
  readonly subtotal: string;
  readonly igv: string;
  readonly total: string;
  readonly confidence: Readonly<
    Record<"supplier" | "document" | "issueDate" | "totals", ScanConfidence>
  >;
  readonly lines: readonly InvoiceScanLine[];
}

export interface InvoiceScanLine {
  readonly description: string;
  /** The reader's own cleaned form of the description. */
  readonly normalizedDescription?: string;
  /** Units in one pack, where the line says so. */
  readonly packQuantity?: string;
  readonly code: string;
  readonly unit: string;
  readonly quantity: string;
  readonly unitPrice: string;
  readonly amount: string;
  readonly confidence: ScanConfidence;
}

/** What the QR code of an electronic document says. */
export interface SunatQrData {
  readonly ruc: string;
  readonly documentType: ScannedDocumentType;
  readonly series: string;
  readonly number: string;
  readonly igvCents: Cents | null;
  readonly totalCents: Cents;
  readonly issueDate: string | null;
}

/** An invoice that was read and isn't in stock yet. It never leaves the device; its receipt gets its id. */
export interface InvoiceScanDraft {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly userId: UserId;
  /** One reading for each page. */
  readonly scans: readonly InvoiceScan[];
  readonly qr: SunatQrData | null;
  readonly createdAt: IsoTime;
  /** When its last page was read. */
  readonly updatedAt: IsoTime;
  readonly expiresAt: IsoTime;
  /** What somebody put right so far. */
  readonly edits?: ReviewEdits;
}

export interface ReviewEdits {
  readonly header: { readonly supplierName: string; readonly invoiceNumber: string };
  readonly lines: readonly SavedReviewLine[];
}

/** Numbers as typed. */
export interface SavedReviewLine {
  readonly lineIndex: number;
  readonly removed: boolean;
  readonly reviewed: boolean;
  readonly quantity: string;
  /** Of one entered unit. */
  readonly entryCost: string;
  readonly chosen: ChosenItem | null;
}

/** Something of the store, in the unit in which it comes. */
export interface ChosenItem {
  readonly itemType: PurchaseReceiptItem["itemType"];
  readonly itemId: ProductId | RawMaterialId;
  readonly entryUnit: string;
  readonly unitsPerPack: number;
  /** Somebody said so, for this invoice or an earlier one. Else it is worked out from the printed line. */
  readonly isPackChosen?: boolean;
}

/** What a supplier calls something that the store knows by another name. */
export interface SupplierProductAlias extends ChosenItem {
  readonly id: string;
  readonly tenantId: TenantId;
  /** "*" when the RUC wasn't known. */
  readonly supplierRuc: string;
  readonly normalizedText: string;
  readonly printedText: string;
  /** Deliveries that confirmed it. */
  readonly timesUsed: number;
  readonly lastUsedAt: IsoTime;
  readonly createdBy: UserId;
  readonly updatedAt: IsoTime;
}
