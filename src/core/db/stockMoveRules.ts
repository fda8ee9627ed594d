import { sumRounded } from "#core/db/money/numbers";
import type { IsoTime } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";

/** Adds up stock, or what moves it. The backend rounds to the same 4 decimals. */
export const addUnits = (units: number | undefined, more: number): number =>
  sumRounded([units || 0, more], 4);

/** The item with so much more in stock, or less. Sales and their cancellations name no time: they edit nothing. */
export const withStockMoved = <Item extends Product | RawMaterial>(
  item: Item,
  by: number,
  at?: IsoTime,
): Item => ({
  ...item,
  currentStock: addUnits(item.currentStock, by),
  ...(at && { updatedAt: at }),
});

/** The same for goods that came in. They bring the item back when another device has deleted it meanwhile. */
export const withStockReceived = <Item extends Product | RawMaterial>(
  item: Item,
  quantity: number,
  at: IsoTime,
): Item => ({ ...withStockMoved(item, quantity, at), restockedAt: at });
