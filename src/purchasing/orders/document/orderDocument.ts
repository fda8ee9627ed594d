/*
 * Turns an order and the records around it into the texts that the PDF and the supplier's message
 * print. The order's status picks the kind, and the kind decides the title, the file name and
 * whether prices appear. Missing or blank details are dropped here, so the code that draws needs
 * no checks for them. Nothing is loaded or stored: the caller hands in the records and the present
 * time.
 */
import { storeCardName } from "#admin/stores/storeScopeRules";
import { displayDate, type Instant, limaDate } from "#core/calendar";
import { formatMoney } from "#core/db/money/cents";
import { formatFixed } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import type { Tenant } from "#core/db/records/tenant";
import { purchaseLineCostCents, purchaseOrderTotals } from "../orderCostRules";
import { formatOrderDate } from "../orderFormat";
import { linePackCount } from "../orderLineRules";
import { isOrderedPurchaseStatus } from "../orderStatusRules";

/** Before an order is confirmed, its document asks what the goods would cost. */
export type DocumentKind = "ORDER" | "RFQ";

/** What goes to the supplier, every text ready to print. */
export interface OrderDocument {
  readonly kind: DocumentKind;
  readonly title: string;
  readonly number: string;
  readonly issueDate: string;
  /**
   * A formatted date, or "Por coordinar" when the order has none.
   */
  readonly expectedDate: string;
  readonly business: DocumentParty;
  readonly supplier: DocumentParty;
  readonly shipTo: DocumentParty;
  readonly lines: readonly DocumentLine[];
  /** Only an order has prices. */
  readonly totals?: { readonly base: string; readonly igv: string; readonly total: string };
  /**
   * Left out when the order's notes are missing or blank, so its presence alone means there is
   * something to print.
   */
  readonly notes?: string;
}

export interface DocumentParty {
  readonly name: string;
  readonly lines: readonly string[];
}

export interface DocumentLine {
  readonly code: string;
  readonly description: string;
  /**
   * Counted in packs, not single units: 24 units in packs of 12 give "2".
   */
  readonly quantity: string;
  readonly unit: string;
  /**
   * Empty on a price request, as is the subtotal.
   */
  readonly unitPrice: string;
  readonly subtotal: string;
}

export const documentTitles: Readonly<Record<DocumentKind, string>> = {
  ORDER: "Orden de compra",
  RFQ: "Solicitud de presupuesto",
};

/**
 * Without spaces or accents, unlike the printed titles.
 */
const fileNames: Readonly<Record<DocumentKind, string>> = {
  ORDER: "orden_compra",
  RFQ: "solicitud_presupuesto",
};

export const documentKindOf = ({ status }: Pick<PurchaseOrder, "status">): DocumentKind =>
  isOrderedPurchaseStatus(status) ? "ORDER" : "RFQ";

/**
 * The business heads the document and the store receives the goods; both are tenants and may be
 * the same one.
 */
export interface OrderDocumentSource {
  readonly order: PurchaseOrder;
  readonly business: Tenant;
  /** Where the goods go. */
  readonly store: Tenant;
  readonly supplier: Supplier;
  readonly products: ReadonlyMap<ProductId, { readonly name: string; readonly code: string }>;
}

/**
 * Totals are worked out for both kinds but passed on only for an order. The conditional spreads
 * leave totals and notes out as keys instead of setting them to undefined.
 */
export function buildOrderDocument(source: OrderDocumentSource, now: Instant): OrderDocument {
  const { order, business, store, supplier, products } = source;
  const kind = documentKindOf(order);
  const totals = purchaseOrderTotals(order.lines);
  const notes = order.notes?.trim();
  return {
    kind,
    title: documentTitles[kind],
    number: order.orderNumber,
    issueDate: displayDate(limaDate(now)),
    expectedDate: order.expectedDate ? formatOrderDate(order.expectedDate) : "Por coordinar",
    business: {
      name: business.businessName || business.tradeName || "",
      lines: filled(labelled("RUC", business.taxId), ...placeOf(business)),
    },
    supplier: {
      name: supplier.legalName,
      lines: filled(
        labelled("RUC", supplier.ruc),
        supplier.address,
        labelled("Contacto:", supplier.contactName),
        labelled("Cel.", supplier.whatsapp),
        supplier.email,
      ),
    },
    shipTo: {
      name: storeCardName(store),
      lines: filled(...placeOf(store)),
    },
    lines: order.lines.map((line) => documentLine(line, kind, products.get(line.productId))),
    ...(kind === "ORDER" && {
      totals: {
        base: formatMoney(totals.base),
        igv: formatMoney(totals.igv),
        total: formatMoney(totals.total),
      },
    }),
    ...(notes && { notes }),
  };
}

/**
 * A product missing from the map still gets a line, with no code and the name "Producto", so the
 * printed lines always match the order's in number and sequence.
 */
function documentLine(
  line: PurchaseOrderLine,
  kind: DocumentKind,
  product: { readonly name: string; readonly code: string } | undefined,
): DocumentLine {
  // The kind decides this and not the cost, so a cost already entered on a draft stays out of the
  // supplier's price request.
  const hasPrices = kind === "ORDER";
  return {
    code: product?.code ?? "",
    description: product?.name || "Producto",
    quantity: String(Number(formatFixed(linePackCount(line), 3))),
    unit: line.packLabel || "UND",
    unitPrice: hasPrices ? formatMoney(line.unitCostCents) : "",
    subtotal: hasPrices ? formatMoney(purchaseLineCostCents(line)) : "",
  };
}

/**
 * Address and city share one line: "Av. Perú 123" and "Lima" become "Av. Perú 123, Lima". With
 * neither, the join gives an empty text, which the caller's filled removes.
 */
const placeOf = ({ address, city, phone }: Tenant) => [
  filled(address, city).join(", "),
  labelled("Tel.", phone),
];

/**
 * A blank value gives an empty text without its label, so that filled can drop it and no lone
 * "RUC" is printed.
 */
const labelled = (label: string, text: string | undefined): string =>
  text?.trim() ? `${label} ${text.trim()}` : "";

/**
 * Trims the texts and drops blank ones: flatMap flattens the empty array to nothing. The order of
 * the rest is kept.
 */
const filled = (...texts: readonly (string | undefined)[]): string[] =>
  texts.flatMap((text) => text?.trim() || []);

/** "Orden de compra OC-000012" */
export const documentReference = ({ title, number }: OrderDocument): string => `${title} ${number}`;

export const documentFileName = ({ kind, number }: OrderDocument): string =>
  `${fileNames[kind]}_${number}.pdf`;
