import { divideRounded } from "#core/db/money/numbers";

/** For a column of percentages: 0.25 is shown as 25.00%. */
export const fractionOf = (part: number, whole: number): number =>
  whole > 0 ? divideRounded(part, whole, 6) : 0;
