import type { IsoTime, SaleId } from "#core/db/records/ids";

/** A line of an account or of a repair: what was charged of it, and by which sales. */
interface ChargedLine {
  readonly saleId?: SaleId;
  readonly extraSaleIds?: readonly SaleId[];
  readonly releasedSaleIds?: readonly SaleId[];
  readonly updatedAt: IsoTime;
}

/** The sales that charged a line: more than one when tills that were out of touch both did. */
export const lineSaleIds = ({
  saleId,
  extraSaleIds = [],
}: Pick<ChargedLine, "saleId" | "extraSaleIds">): SaleId[] =>
  saleId ? [saleId, ...extraSaleIds] : [...extraSaleIds];

/** The line as the other sales leave it that charged it, too. It notes the one that was voided. */
export function withoutVoidedSale<Line extends ChargedLine>(
  line: Line,
  voidedId: SaleId,
  now: IsoTime,
): Omit<Line, "saleId" | "extraSaleIds"> & ChargedLine {
  const { saleId: _released, extraSaleIds: _others, ...rest } = line;
  const [saleId, ...others] = lineSaleIds(line).filter((id) => id !== voidedId);
  return {
    ...rest,
    ...(saleId && { saleId }),
    ...(others.length > 0 && { extraSaleIds: others }),
    releasedSaleIds: [...new Set([...(line.releasedSaleIds ?? []), voidedId])],
    updatedAt: now,
  };
}
