export const salesCountText = (count: number): string =>
  `${count} ${count === 1 ? "venta" : "ventas"}`;
