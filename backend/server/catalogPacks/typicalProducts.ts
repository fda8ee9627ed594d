import type { ProductUnit } from "#core/db/records/product";

/** What shops of a trade usually sell: by category, with usual prices and costs in soles. */
export type TypicalProducts = Readonly<Record<string, readonly TypicalProduct[]>>;

/** Without a unit it goes by the piece. */
export type TypicalProduct = readonly [
  name: string,
  price: number,
  cost: number,
  unit?: ProductUnit,
];
