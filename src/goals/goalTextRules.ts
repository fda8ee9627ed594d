import { formatFixed } from "#core/db/money/numbers";

export const percentText = (percent: number): string => `${formatFixed(percent, 1)}%`;

export const salesCountText = (count: number): string =>
  `${count} ${count === 1 ? "venta" : "ventas"}`;
