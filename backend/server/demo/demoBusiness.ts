import { buildDemoBranch } from "#admin/demo/demoBranch";
import { buildDemoShop, type DemoShop } from "#admin/demo/demoShop";
import { limaDate } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { deviceSeriesFor, documentSeries } from "#einvoice/documentSeriesRules";
import { type ProductsById, packCost } from "#stock/comboStockRules";
import { buildStorePast } from "./past/buildStorePast";
import {
  daysOfPast,
  limaMoment,
  type PastRecords,
  type PastStore,
  type PastTill,
} from "./past/storePast";
import { moveGoods } from "./past/transfers";

/** The demo shop with its second store, as they stand today. */
export interface DemoBusiness {
  readonly shop: DemoShop;
  readonly branch: DemoShop;
}

export async function buildDemoBusiness(password: string, today: string): Promise<DemoBusiness> {
  const shop = await buildDemoShop(password);
  const [main] = shop.tenants;
  if (!main) throw new Error("The demo shop has no store.");
  const branch = await buildDemoBranch(main, password);
  const openedAt = limaMoment(daysOfPast(today)[0] ?? today, 0);
  const asToday = (lists: DemoShop) => createdAt(openedAt, withBakedCosts(lists));
  return { shop: asToday(shop), branch: asToday(branch) };
}

/** What is baked costs what its last batch did, and packs what is in them. */
function withBakedCosts(lists: DemoShop): DemoShop {
  const costs = new Map(
    lists.recipes.map(({ productId, estimatedUnitCost }) => [productId, estimatedUnitCost]),
  );
  const products = lists.products.map((product) => atCost(product, costs.get(product.id)));
  const productsById: ProductsById = new Map(products.map((product) => [product.id, product]));
  return {
    ...lists,
    products: products.map((product) =>
      atCost(product, product.combo && packCost(product.combo.components, productsById)),
    ),
  };
}

const atCost = (product: Product, costPrice: Soles | undefined): Product =>
  costPrice === undefined ? product : { ...product, costPrice, openingCost: costPrice };

/** The same lists: only the time at which their records were made is another one. */
const createdAt = <Lists extends object>(time: IsoTime, lists: Lists): Lists =>
  Object.fromEntries(
    Object.entries(lists).map(([entity, records]: [string, readonly object[]]) => [
      entity,
      records.map((record) => ("createdAt" in record ? { ...record, createdAt: time } : record)),
    ]),
  ) as Lists;

/** A till with its code in the series of the main store. */
export interface SecondTill extends PastTill {
  readonly code: string;
}

/** Everything that both stores did so far, almost all of it on one till. */
export async function buildDemoPast(
  { shop, branch }: DemoBusiness,
  till: PastTill,
  /** The code that the till has in each store's series. */
  seriesCodes: ReadonlyMap<TenantId, string>,
  now: IsoTime,
  /** For the last evening in the main store. */
  secondTill?: SecondTill,
): Promise<ReadonlyMap<TenantId, PastRecords>> {
  const tenants = [...shop.tenants, ...branch.tenants];
  const administrator = shop.users.find(({ role }) => role === "ADMIN");
  const baker = shop.users.find(({ role }) => role === "BAKER");
  const pasts = new Map<TenantId, PastRecords>();
  for (const tenant of tenants) {
    const { users, products, rawMaterials, recipes, customers } = tenant.parentTenantId
      ? branch
      : shop;
    const code = seriesCodes.get(tenant.id);
    if (!administrator || !baker || !code) {
      throw new Error("Nobody could have worked in the demo shop.");
    }
    const seriesOf = (tillCode: string) => tillSeries(tenants, tenant.id, tillCode);
    const isPack = ({ combo }: Product) => combo !== undefined;
    const store: PastStore = {
      tenant,
      products: products.filter((product) => !isPack(product)),
      packs: products.filter(isPack),
      rawMaterials,
      recipes,
      customers,
      cashiers: users.filter(({ role }) => role === "CASHIER"),
      administrator,
      baker,
      isSmall: tenant.isBranch === true,
      till,
      series: seriesOf(code),
      supplies: { suppliers: [], rawMaterials: [], ...(!tenant.parentTenantId && shop) },
      ...(secondTill &&
        !tenant.parentTenantId && {
          secondTill: { ...secondTill, series: seriesOf(secondTill.code) },
        }),
    };
    const past = await buildStorePast(store, now);
    const storeTransfers = moveGoods({ shop, branch }, limaDate(now));
    pasts.set(tenant.id, tenant.parentTenantId ? past : { ...past, storeTransfers });
  }
  return pasts;
}

/** What a till writes on its documents. */
export function tillSeries(tenants: readonly Tenant[], tenantId: TenantId, code: string) {
  const ofTill = { tenantId, code, lastBoleta: 0, lastFactura: 0 };
  return {
    BOLETA: deviceSeriesFor(ofTill, "BOLETA", false).series,
    FACTURA: deviceSeriesFor(ofTill, "FACTURA", false).series,
    NOTA_VENTA: documentSeries(tenants, tenantId, "NOTA_VENTA", undefined),
  };
}
