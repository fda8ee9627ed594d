import { autoPartsDemoRows } from "#admin/demo/autoPartsDemoCatalog";
import { generalStoreDemoRows } from "#admin/demo/generalStoreDemoCatalog";
import { groceryDemoItems } from "#admin/demo/groceryDemoCatalog";
import { bakerySeedItems } from "#catalog/importCentre/bakerySeedProducts";
import type { CatalogPackId } from "#catalog/packs/catalogPackRules";
import type { ProductUnit } from "#core/db/records/product";
import type { Database } from "../database/database";
import {
  bookstoreProducts,
  liquorProducts,
  pharmacyProducts,
  techProducts,
} from "./counterProducts";
import { hardwareProducts } from "./hardwareProducts";
import { cafeProducts, restaurantProducts } from "./kitchenProducts";
import type { TypicalProducts } from "./typicalProducts";

interface PackRow {
  readonly name: string;
  readonly category: string;
  readonly unit: ProductUnit;
  readonly price: number;
  readonly costPrice: number;
  readonly barcode?: string | null;
}

/**
 * Gives every trade its list of typical products, once for each database: from then on the lists are the platform's to
 * change. They come without codes, which nobody has checked; only a demo counts those of its grocery as checked.
 */
export async function fillCatalogPacks(database: Database, isDemo: boolean): Promise<void> {
  await database.transaction(async (connection) => {
    const [isFirst] = await connection.query(
      "update private.settings set has_pack_items = true where not has_pack_items returning true",
    );
    if (!isFirst) return;
    const rows = Object.entries(packRows).flatMap(([pack, items]) =>
      items.map(({ name, category, unit, price, costPrice, barcode }, index) => ({
        id: `${pack}-${String(index + 1).padStart(3, "0")}`,
        pack,
        name,
        category,
        unit,
        price,
        cost_price: costPrice,
        is_produced_in_house: pack === "PE_BAKERY",
        ...(isDemo && pack === "PE_RETAIL" && { barcode, barcode_verified: true }),
      })),
    );
    await connection.query(
      `insert into public.catalog_pack_items (id, pack, name, category, unit, price, cost_price,
        is_produced_in_house, barcode_verified, barcode)
      select id, pack, name, category, unit, price, cost_price, is_produced_in_house,
        coalesce(barcode_verified, false), barcode
      from json_to_recordset($1::json) as item (id text, pack text, name text, category text, unit text,
        price numeric, cost_price numeric, is_produced_in_house boolean, barcode_verified boolean,
        barcode text)`,
      [JSON.stringify(rows)],
    );
  });
}

const packRowsOf = (products: TypicalProducts): PackRow[] =>
  Object.entries(products).flatMap(([category, rows]) =>
    rows.map(([name, price, costPrice, unit = "UND"]) => ({
      name,
      category,
      unit,
      price,
      costPrice,
    })),
  );

const packRows: Readonly<Record<CatalogPackId, readonly PackRow[]>> = {
  PE_RETAIL: groceryDemoItems,
  PE_BAKERY: bakerySeedItems,
  PE_LIQUOR: packRowsOf(liquorProducts),
  PE_HARDWARE: packRowsOf(hardwareProducts),
  PE_PHARMACY: packRowsOf(pharmacyProducts),
  PE_TECH: packRowsOf(techProducts),
  PE_RESTAURANT: packRowsOf(restaurantProducts),
  PE_CAFE: packRowsOf(cafeProducts),
  PE_BOOKSTORE: packRowsOf(bookstoreProducts),
  PE_AUTO: autoPartsDemoRows,
  PE_GENERAL: generalStoreDemoRows,
};
