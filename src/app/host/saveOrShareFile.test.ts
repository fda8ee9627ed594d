import { expect, test } from "vitest";
import { safeFileName } from "./saveOrShareFile";

test.each([
  ["..Reporte: enero/2025?.xlsx", "Reporte_ enero_2025_.xlsx"],
  ["   ", "archivo"],
  ["../../etc/passwd", "_.._etc_passwd"],
  ["Caja\n1\t \t2.pdf", "Caja_1_ _2.pdf"],
  [" Compras   de  Ñaña.csv ", "Compras de Ñaña.csv"],
])("%j is saved as %j", (name, safeName) => {
  expect(safeFileName(name)).toBe(safeName);
});
