import { addDays, dayRange } from "#core/calendar";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { DeviceId, IsoTime, ProductId, SaleId, ShiftId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { ProductionRun, Recipe } from "#core/db/records/production";
import type { PurchaseOrder, PurchaseReceipt } from "#core/db/records/purchase";
import type {
  DocumentType,
  PaymentMethodChange,
  Sale,
  SaleCancellation,
} from "#core/db/records/sale";
import type { SalesGoal } from "#core/db/records/salesGoal";
import type { PhysicalInventorySession, StockAdjustment } from "#core/db/records/stock";
import type { Tenant } from "#core/db/records/tenant";
import type { StoreTransfer } from "#core/db/records/transfer";
import type { User } from "#core/db/records/user";
import type { ProductsById } from "#stock/comboStockRules";
import type { Supplies } from "./purchases";
import type { SeededRandom } from "./seededRandom";

/** What a store's past is made from. */
export interface PastStore {
  readonly tenant: Tenant;
  readonly products: readonly Product[];
  /** What it sells as one of several products. */
  readonly packs: readonly Product[];
  readonly rawMaterials: readonly RawMaterial[];
  readonly recipes: readonly Recipe[];
  readonly customers: readonly Customer[];
  /** They take turns at the till. */
  readonly cashiers: readonly User[];
  /** Who says yes to what a cashier may not decide alone. */
  readonly administrator: User;
  readonly baker: User;
  /** One cashier a day is enough, and fewer customers come. */
  readonly isSmall: boolean;
  readonly till: PastTill;
  readonly series: TillSeries;
  /** Opened on the last evening alone. */
  readonly secondTill?: (PastTill & { readonly series: TillSeries }) | undefined;
  /** What it buys, and from whom. A branch gets its goods from the main store. */
  readonly supplies: Supplies;
}

export interface PastTill {
  readonly id: DeviceId;
  readonly name: string;
}

type TillSeries = Readonly<Record<DocumentType, string>>;

/** Everything that happened in a store so far. */
export class StorePast {
  readonly cashShifts: CashShift[] = [];
  readonly cashMovements: CashMovement[] = [];
  readonly customerPayments: CustomerPayment[] = [];
  readonly saleCancellations: SaleCancellation[] = [];
  readonly stockAdjustments: StockAdjustment[] = [];
  readonly productionRuns: ProductionRun[] = [];
  readonly physicalInventorySessions: PhysicalInventorySession[] = [];
  readonly paymentMethodChanges: PaymentMethodChange[] = [];
  /** What is left of today's bread. Every morning the shelves are as full as they are now. */
  readonly shelf = new Map<ProductId, number>();
  readonly #sales = new Map<SaleId, Sale>();
  readonly #salesByShift = new Map<ShiftId, Set<SaleId>>();
  readonly #lastNumbers = new Map<string, number>();

  /** With its packs. */
  readonly products: ProductsById;

  constructor(readonly store: PastStore) {
    const sold = [...store.products, ...store.packs];
    this.products = new Map(sold.map((product) => [product.id, product]));
  }

  fillShelf(): void {
    for (const { id, currentStock } of this.store.products) {
      this.shelf.set(id, currentStock > 0 ? currentStock : shelfOfSoldOut);
    }
  }

  /** Adds a sale, or puts it in the place of what it was. */
  putSale(sale: Sale): void {
    this.#sales.set(sale.id, sale);
    for (const shiftId of [sale.shiftId, sale.refundShiftId]) {
      if (!shiftId) continue;
      const ids = this.#salesByShift.get(shiftId) ?? new Set();
      this.#salesByShift.set(shiftId, ids.add(sale.id));
    }
  }

  sales(): Sale[] {
    return [...this.#sales.values()];
  }

  /** What the shift took, and what it paid back. */
  salesOfShift(shiftId: ShiftId): Sale[] {
    return [...(this.#salesByShift.get(shiftId) ?? [])].flatMap((id) => this.#sales.get(id) ?? []);
  }

  nextNumber(
    documentType: DocumentType,
    terminalId: DeviceId | undefined,
  ): Pick<Sale, "series" | "correlative"> {
    const series = this.seriesOf(documentType, terminalId);
    const correlative = (this.#lastNumbers.get(series) ?? 0) + 1;
    this.#lastNumbers.set(series, correlative);
    return { series, correlative };
  }

  seriesOf(documentType: DocumentType, terminalId: DeviceId | undefined): string {
    const { secondTill } = this.store;
    const till = secondTill && secondTill.id === terminalId ? secondTill : this.store;
    return till.series[documentType];
  }

  /** All of it, by the name of its table. */
  records() {
    const sales = this.sales();
    const { saleCancellations, paymentMethodChanges } = this;
    const { cashShifts, cashMovements, customerPayments } = this;
    const { stockAdjustments, productionRuns, physicalInventorySessions } = this;
    const saleItems = sales.flatMap((sale) => sale.items);
    return {
      ...{ sales, saleItems, saleCancellations, paymentMethodChanges },
      ...{ cashShifts, cashMovements, customerPayments },
      ...{ stockAdjustments, productionRuns, physicalInventorySessions },
    };
  }
}

/** What stands there on other days of a product that is sold out today. */
export const shelfOfSoldOut = 12;

export type PastRecords = ReturnType<StorePast["records"]> & {
  readonly purchaseReceipts: readonly PurchaseReceipt[];
  /** They were there before: now with what they owe. */
  readonly customers: readonly Customer[];
  readonly salesGoals: readonly SalesGoal[];
  /** Those of the whole business, with its main store. */
  readonly storeTransfers?: readonly StoreTransfer[];
  readonly purchaseOrders: readonly PurchaseOrder[];
};

/** A shift while its cashier works in it. Every kind of event draws from a source of its own. */
export interface WorkingShift {
  readonly past: StorePast;
  /** As it was opened. */
  readonly shift: CashShift;
  readonly day: string;
  /** The last day of the past: it isn't over yet. */
  readonly today: string;
  /** Minutes since midnight. */
  readonly opens: number;
  readonly closes: number;
  readonly randomFor: (event: string) => SeededRandom;
}

/** A moment of a day in Peru. */
export const limaMoment = (day: string, minute: number, second = 0): IsoTime =>
  new Date(Date.parse(`${day}T00:00:00-05:00`) + (minute * 60 + second) * 1000).toISOString();

/** The thirteen months before this one, and the days of this one with today. */
export function daysOfPast(today: string): string[] {
  const thisMonth = `${today.slice(0, 8)}01`;
  const firstMonth = addDays(thisMonth, -380).slice(0, 8);
  return dayRange(`${firstMonth}01`, today);
}
