import { generateUuid } from "../uuid";
import type { SaleId } from "./records/ids";
import type { Sale } from "./records/sale";
import type { AppMetaEntry } from "./records/syncBookkeeping";

/** What a void or a corrected payment changes of a sale. */
const correctedFields = [
  "status",
  "cancelledAt",
  "refundShiftId",
  "currency",
  "paymentMethod",
  "payments",
  "changePEN",
  "changeUSD",
] as const satisfies readonly (keyof Sale)[];

type CorrectedFields = Partial<Pick<Sale, (typeof correctedFields)[number]>>;

/** A correction of a sale that doesn't stand: another device's does. */
export interface LateCorrection {
  readonly saleId: SaleId;
  /** What the device had started from, and what it had made of the sale. */
  readonly before: CorrectedFields;
  readonly made: CorrectedFields;
}

const prefix = "late-correction:";

/** Each gets a note of its own: two corrections of one sale can both come too late. */
export const lateCorrectionNote = (
  saleId: SaleId,
  { before, made }: Omit<LateCorrection, "saleId">,
): AppMetaEntry => ({
  key: `${prefix}${saleId}:${generateUuid()}`,
  value: JSON.stringify({
    saleId,
    before,
    made: Object.fromEntries(correctedFields.map((field) => [field, made[field]])),
  } satisfies LateCorrection),
  updatedAt: new Date().toISOString(),
});

export const lateCorrectionKeys = prefix;

/** The sale as it was with these fields, whatever became of them since. */
export function saleWithFields(sale: Sale, fields: CorrectedFields): Sale {
  const others = Object.entries(sale).filter(
    ([field]) => !(correctedFields as readonly string[]).includes(field),
  );
  const { currency } = sale; // notes of earlier versions have none
  return { ...(Object.fromEntries(others) as unknown as Sale), currency, ...fields };
}
