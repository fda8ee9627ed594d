import { formatFixed } from "#core/db/money/numbers";

export const percentText = (percent: number): string => `${formatFixed(percent, 1)}%`;
