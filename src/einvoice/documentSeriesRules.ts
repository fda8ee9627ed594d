import type { TenantId } from "#core/db/records/ids";
import type { DocumentType } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";

/** The series that the backend gave this device in one store, and the last numbers that it knows of. */
export interface DeviceSeries {
  readonly tenantId: TenantId;
  /** 3 characters of 0-9 and A-Z. */
  readonly code: string;
  /** Null on a manager's own phone or computer: it takes documents back, and issues none. */
  readonly lastBoleta: number | null;
  readonly lastFactura: number | null;
}

export interface DocumentNumber {
  readonly series: string;
  readonly correlative: number;
}

/** B001-000042 */
export const formatDocumentNumber = (series: string, correlative: number): string =>
  `${series}-${String(correlative).padStart(6, "0")}`;

const documentSeriesPrefix: Record<DocumentType, string> = {
  BOLETA: "B",
  FACTURA: "F",
  NOTA_VENTA: "N",
};
const simulationSeriesPrefix = "S";

/** Whether documents of the series never leave for the tax authority. */
export const isSimulationSeries = (series: string): boolean =>
  series.startsWith(simulationSeriesPrefix);

/** What a document shows until its number is known. */
export const defaultDocumentSeries = (documentType: DocumentType): string =>
  `${documentSeriesPrefix[documentType]}001`;

/** The series of an electronic document, and the last number in it that the backend knows. */
export function deviceSeriesFor(
  { code, lastBoleta, lastFactura }: DeviceSeries,
  documentType: Exclude<DocumentType, "NOTA_VENTA">,
  isSimulation: boolean,
): { series: string; cloudLast: number } {
  if (isSimulation) return { series: simulationSeriesPrefix + code, cloudLast: 0 };
  const cloudLast = documentType === "FACTURA" ? lastFactura : lastBoleta;
  return { series: documentSeriesPrefix[documentType] + code, cloudLast: cloudLast ?? 0 };
}

/** The series of a credit note: that of the device which voids the sale, not of the one which made it. */
export const creditNoteSeriesFor = ({ code }: DeviceSeries, voidedDocument: DocumentType): string =>
  (voidedDocument === "FACTURA" ? "F" : "B") + code;

const seriesAlphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
const maxSeriesSlots = seriesAlphabet.length;
const maxStoresPerRuc = 99;

/**
 * The series of a document that no backend numbers. It tells the stores of one RUC apart, and the registers of a store:
 * B001 and B101 are two registers of the first one. A nota de venta is always possible.
 */
export function documentSeries(
  tenants: readonly Tenant[],
  tenantId: TenantId,
  documentType: DocumentType,
  slot: number | undefined,
): string {
  const prefix = documentSeriesPrefix[documentType];
  const store = storeNumberWithinRuc(tenants, tenantId);
  const sharedSeries = prefix + String(store).padStart(3, "0");
  const hasSeries = store <= maxStoresPerRuc && (slot ?? 1) <= maxSeriesSlots;
  if (documentType === "NOTA_VENTA" && !hasSeries) return sharedSeries;

  if (store > maxStoresPerRuc) {
    throw new Error(
      `Con mas de ${maxStoresPerRuc} tiendas con el mismo RUC esta tienda no tiene serie propia: no puede emitir boletas ni facturas.`,
    );
  }
  if (!slot || slot < 2) return sharedSeries;
  if (slot > maxSeriesSlots) {
    throw new Error(
      `Esta caja (numero ${slot}) supera el maximo de ${maxSeriesSlots} cajas con serie propia: no puede emitir boletas ni facturas. Avise al administrador.`,
    );
  }
  return prefix + seriesAlphabet.charAt(slot - 1) + String(store).padStart(2, "0");
}

/** 1 for the store that was registered first. A store without a RUC is alone. */
function storeNumberWithinRuc(tenants: readonly Tenant[], tenantId: TenantId): number {
  const rucOf = (tenant: Tenant | undefined) => tenant?.taxId?.trim() || tenant?.id;
  const ruc = rucOf(tenants.find(({ id }) => id === tenantId));
  const stores = tenants
    .filter((tenant) => rucOf(tenant) === ruc)
    .sort((a, b) => compareTexts(a.createdAt ?? "", b.createdAt ?? "") || compareTexts(a.id, b.id));
  return Math.max(1, stores.findIndex(({ id }) => id === tenantId) + 1);
}

const compareTexts = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);
