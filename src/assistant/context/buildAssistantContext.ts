import type { ModuleId } from "#admin/modules/modulePermissionRules";
import { hasServiceOrdersModule, isModuleEnabledForTenant } from "#admin/modules/storeModuleRules";
import { limaDate } from "#core/calendar";
import { centsToSoles } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { inTurns } from "#core/inTurns";
import { effectiveOverdueDays } from "#customers/overdueDaysRules";
import { addUpCredit } from "#customers/receivables/addUpCredit";
import { type GoalMonth, monthOfDay } from "#goals/goalMonthRules";
import type { SalesGoalService } from "#goals/salesGoalService";
import { serviceSaleDates, summarizeServiceOrders } from "#serviceOrders/lists/serviceSummaryRules";
import { normalizeServiceSettings } from "#serviceOrders/orders/serviceSettingsRules";
import type { ServiceOrderService } from "#serviceOrders/serviceOrderService";
import { businessProfileLine } from "../businessProfileRules";
import {
  type AssistantContext,
  type CreditFigures,
  goalFigures,
  type ServiceFigures,
  salesFigures,
  stockFigures,
  type Told,
} from "./assistantContextRules";
import { plainName, type SalesHistory, tallySalesHistory } from "./salesHistoryRules";

/** The active store: what the frame holds of it, and the services that know the rest. */
export interface StoreSources {
  readonly store: Tenant;
  /** What people call it, and the other stores of its business. */
  readonly storeName: string;
  readonly otherStores: readonly string[];
  /** All of them. */
  readonly sales: readonly Sale[];
  readonly products: readonly Product[];
  readonly customers: readonly Customer[];
  readonly customerPayments: readonly CustomerPayment[];
  /** May this person open the module here? */
  readonly canOpen: (module: ModuleId) => boolean;
  readonly salesGoals: Pick<SalesGoalService, "getStoreGoal">;
  readonly serviceOrders: Pick<ServiceOrderService, "listOrders" | "listLines">;
}

/** What Pemi may tell this person about the store at this moment. Nothing that can't be read keeps back the rest. */
export async function buildAssistantContext(
  sources: StoreSources,
  now = new Date(),
): Promise<AssistantContext> {
  const today = limaDate(now);
  const { store, canOpen, products, sales } = sources;
  const tell = async <Figures extends object | null>(
    module: ModuleId,
    read: () => Figures | Promise<Figures>,
  ): Promise<Told<Figures>> => {
    if (!canOpen(module)) return "CLOSED";
    try {
      return await read();
    } catch (error) {
      console.error("[asistente] No se pudieron leer las cifras de", module, error);
      return "MISSING";
    }
  };
  const hasRepairs = hasServiceOrdersModule(store.businessType, store.activeModules);
  return {
    storeName: plainName(sources.storeName),
    otherStores: sources.otherStores,
    profile: businessProfileLine(store.businessType),
    today,
    sales: await tell("SALES", async () => salesFigures(await historyOf(sales), today, products)),
    goal: await tell("SALES_GOALS", async () => {
      const { months, days } = await historyOf(sales);
      const sold = centsToSoles(months.get(today.slice(0, 7))?.total ?? 0);
      const soldToday = centsToSoles(days.get(today)?.total ?? 0);
      const month = monthOfDay(today);
      return goalFigures(await readGoal(sources, month), { month, sold, soldToday }, today);
    }),
    stock: await tell("INVENTORY", () => stockFigures(products)),
    credit: await tell("FIADOS", () => creditFigures(sources, now)),
    service: hasRepairs ? await tell("SERVICE_ORDERS", () => serviceFigures(sources, now)) : null,
    canOpen: (module) => canOpen(module) && isModuleEnabledForTenant(module, store),
  };
}

/** Ten years of sales are added up once, not for every question. */
const histories = new WeakMap<readonly Sale[], Promise<SalesHistory>>();

function historyOf(sales: readonly Sale[]): Promise<SalesHistory> {
  const history = histories.get(sales) ?? inTurns(tallySalesHistory(sales));
  histories.set(sales, history);
  return history;
}

async function readGoal({ store: { id }, salesGoals }: StoreSources, month: GoalMonth) {
  const store = { currentStoreId: id, storeId: id };
  return (await salesGoals.getStoreGoal(store, month))?.targetAmount;
}

async function creditFigures(
  { store, customers, sales, customerPayments }: StoreSources,
  now: Date,
): Promise<CreditFigures> {
  const overdueDays = effectiveOverdueDays(store.creditOverdueDays);
  const { portfolio } = await addUpCredit(
    customers,
    sales,
    customerPayments,
    overdueDays,
    now.toISOString(),
  );
  const { totalReceivable, debtorsCount, overdueCount, debtors } = portfolio;
  const month = limaDate(now).slice(0, 7);
  const ofMonth = customerPayments.filter(
    ({ createdAt }) => limaDate(createdAt).slice(0, 7) === month,
  );
  return {
    ...{ totalReceivable, debtorsCount, overdueCount, overdueDays },
    debtors: debtors.slice(0, 5).map((debtor) => ({ ...debtor, name: plainName(debtor.name) })),
    monthPayments: sumSoles(ofMonth.map(({ amount }) => amount)),
  };
}

async function serviceFigures(
  { store: { id, serviceSettings }, sales, serviceOrders }: StoreSources,
  now: Date,
): Promise<ServiceFigures> {
  const scope = { tenantId: id, storeId: id };
  const orders = await serviceOrders.listOrders(scope);
  const lines = await serviceOrders.listLines(
    scope,
    orders.map((order) => order.id),
  );
  const { ready, overdue, unclaimed, income } = summarizeServiceOrders({
    ...{ orders, lines, saleDates: serviceSaleDates(sales), period: "MONTH" },
    now: now.toISOString(),
    settings: normalizeServiceSettings(serviceSettings),
  });
  return {
    ...{ ready, overdue, unclaimed },
    monthLabor: income.labor,
    monthParts: income.parts,
    monthProducts: income.products,
    monthTotal: income.total,
  };
}
