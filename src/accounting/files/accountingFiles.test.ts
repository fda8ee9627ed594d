import { spawnSync } from "node:child_process";
import { mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { testReceipt, testSale, testTenant } from "../../../testing/records";
import { ensureWorkbookTools } from "../../../testing/workbooks/workbookTools";
import type { AccountingPeriod } from "../accountingPeriodRules";
import { openRegister, purchaseLineOf, salesLineOf } from "../registerLineRules";
import { buildTaxSummary } from "../taxSummaryRules";
import { getFullBundle, getSireComprasFile, getSireVentasFile } from "./accountingFiles";
import { buildSalesRegisterCsv } from "./registerCsvRules";
import { buildSalesRegisterWorkbook } from "./registerWorkbookRules";
import { buildTaxSettlementCsv } from "./settlementFileRules";

const tenant = testTenant({
  taxId: "20601234565",
  tradeName: "Pan / Café  Ñusta",
  storeName: "Centro S.A.",
});
const march = { year: 2026, month: 3 };
const createdAt = "2026-04-01T02:00:00.000Z"; // still the last of March in Lima

function periodOf(
  sales = [
    testSale({ createdAt, correlative: 123 }),
    testSale({
      createdAt,
      documentType: "FACTURA",
      series: "F01",
      customerDocumentNumber: "20100070970",
      customerBusinessName: '=1+1 | "Ñandú"; S.A.C.\r\nSur',
    }),
  ],
  receipts = [
    testReceipt({
      createdAt: "2026-03-05T15:00:00.000Z",
      supplierRuc: "20100070970",
      invoiceNumber: "F002|9-45",
      totalAmount: 118,
    }),
  ],
): AccountingPeriod {
  const register = openRegister(tenant, march);
  const lines = {
    sales: sales.map((sale) => salesLineOf(sale, register)),
    purchases: receipts.map((receipt) => purchaseLineOf(receipt, register)),
  };
  return {
    ...march,
    tenant,
    ...lines,
    summary: buildTaxSummary(march, lines.sales, lines.purchases),
    hasSales: sales.length > 0,
    leftOut: { withoutRuc: 0, withoutInvoice: 0 },
    repeatedInvoices: [],
    creditNotes: [
      { name: "BC01-3 del 31/03/2026", document: "boleta B001-7", base: 7.63, igv: 1.37, total: 9 },
    ],
    trialDocuments: 0,
    unaccepted: [],
    otherStores: ["Surco"],
  };
}

const nothingLeftOut = { creditNotes: [], otherStores: [] };

const emptyPeriod = (): AccountingPeriod => ({
  ...periodOf([], []),
  ...nothingLeftOut,
});

test("the registers for the portal, byte for byte", () => {
  const sales = getSireVentasFile(periodOf());
  expect(sales.filename).toBe("LE2060123456520260300140400021111_1.txt");
  expect(sales.content).toBe(
    [
      "20260300|2060123456503B0010000012300000000|31/03/2026||03|B001|00000123||0|-|CLIENTES VARIOS||7.63|0.00|1.37|0.00|0.00|0.00|0.00|0.00|0.00|0.00|0.00|9.00|PEN|1.000||||||||1||",
      '20260300|2060123456501F0100000000100000000|31/03/2026||01|F01|00000001||6|20100070970|=1+1   "Ñandú"; S.A.C. Sur||7.63|0.00|1.37|0.00|0.00|0.00|0.00|0.00|0.00|0.00|0.00|9.00|PEN|1.000||||||||1||',
    ].join("\r\n"),
  );
  const purchases = getSireComprasFile(periodOf());
  expect(purchases.filename).toBe("LE2060123456520260300080400021111_1.txt");
  expect(purchases.content).toBe(
    "20260300|2060123456501F002 90000004500000000|05/03/2026||01|F002 9||00000045||6|20100070970|LOS ANDES|100.00|18.00|0.00|0.00|0.00|0.00|0.00|0.00|0.00|0.00|118.00|PEN|||||||||||1|",
  );
  const invoice = {
    number: "F002-9",
    date: "2026-03-04",
    total: 168,
    igv: 18,
    enteredAt: createdAt,
  };
  expect(getSireComprasFile(periodOf([], [testReceipt({ invoice })])).content).toContain(
    "|100.00|18.00|0.00|0.00|0.00|0.00|50.00|0.00|0.00|0.00|168.00|PEN|",
  );
  for (const line of `${sales.content}\r\n${purchases.content}`.split("\r\n")) {
    expect(line.match(/\|/g)).toHaveLength(35);
  }
  expect(getSireVentasFile(emptyPeriod()).content).toBe("");
});

test("more credit than debit is a balance in favour", () => {
  const { content } = buildTaxSettlementCsv({ ...periodOf(), ...nothingLeftOut });
  expect(content.split("\r\n").slice(3)).toEqual([
    "REGIMEN TRIBUTARIO;Regimen MYPE Tributario",
    "",
    "CONCEPTO;CANTIDAD_DOCS;BASE_IMPONIBLE_PEN;IGV_18_PEN;TOTAL_PEN",
    "VENTAS DEL PERIODO (RVIE);2;15.26;2.74;18.00",
    "COMPRAS ACREDITADAS (RCE);1;100.00;18.00;118.00",
    "",
    "DETERMINACION DE TRIBUTOS SUNAT (FORMULARIO VIRTUAL 621)",
    "DEBITO FISCAL (IGV VENTAS);;;;2.74",
    "CREDITO FISCAL (IGV COMPRAS);;;;18.00",
    "IGV NETO RESULTANTE;;;;-15.26",
    "ESTADO IGV;;;;SALDO A FAVOR DEL NEGOCIO",
    "PAGO A CUENTA IMPUESTO A LA RENTA (1.0%);;;;0.15",
    "TOTAL ESTIMADO A TRIBUTAR A SUNAT;;;;0.15",
  ]);
});

test("only the portal's file doesn't say that a document still waits for its answer", () => {
  const factura = testSale({ documentType: "FACTURA", series: "F01", createdAt });
  const accepted = periodOf([factura]);
  const waiting = periodOf([{ ...factura, sunatStatus: "ENVIADO" }]);
  expect(getSireVentasFile(waiting)).toEqual(getSireVentasFile(accepted));
  expect(buildSalesRegisterCsv(accepted).content).toContain(";PEN;Aceptado;");
  expect(buildSalesRegisterCsv(waiting).content).toContain(";PEN;Enviado, sin respuesta;");
  const { workbook } = buildSalesRegisterWorkbook(waiting, new Date());
  expect(workbook.sheets[0]?.rows).toMatchObject([{ estado: "Enviado, sin respuesta" }]);
});

test("the workbook names every kind of document", () => {
  const sale = testSale({ customerDocumentNumber: "AB1", customerDocumentType: "4", createdAt });
  const { filename, workbook } = buildSalesRegisterWorkbook(periodOf([sale]), new Date());
  expect(filename).toBe("Registro_Ventas_Pan_/_Café_Ñusta_Marzo_2026.xlsx");
  expect(workbook.sheets[0]?.title).toMatchObject({
    store: "Centro S.A. · RUC 20601234565",
    period: "MARZO 2026",
  });
  expect(workbook.sheets[0]?.rows).toEqual([
    expect.objectContaining({ tipo_doc: "Carné de extranjería", fecha: "2026-03-31", total: 9 }),
  ]);
});

let folder: string;
beforeAll(() => {
  ensureWorkbookTools();
  folder = mkdtempSync(join(tmpdir(), "zelto-bundle-"));
});
afterAll(() => rmSync(folder, { recursive: true }));

/** As two other programs see it: one tests every byte, the other reads names with accents as they were written. */
function unpack(name: string, into: string): string[] {
  for (const command of [`unzip -t "${name}"`, `python3 -m zipfile -e "${name}" ${into}`]) {
    const { status, stdout, stderr } = spawnSync(command, { cwd: folder, shell: true });
    if (status !== 0) throw new Error(`${stdout}${stderr}`);
  }
  return readdirSync(join(folder, into)).sort();
}

test("the bundle holds seven files and a guide, and none of them runs or breaks apart", () => {
  const bundle = getFullBundle(periodOf());
  expect(bundle.filename).toBe("Paquete_Contable_20601234565_2026_03_Centro_S.A.zip");
  writeFileSync(join(folder, bundle.filename), bundle.content);
  const names = [
    "Guia_Declaracion_Contador.txt",
    "LE2060123456520260300080400021111_1.txt",
    "LE2060123456520260300080400021111_1.zip",
    "LE2060123456520260300140400021111_1.txt",
    "LE2060123456520260300140400021111_1.zip",
    "Liquidacion_Impuestos_F621_Pan___Café_Ñusta_Marzo_2026.csv",
    "Registro_Compras_Pan___Café_Ñusta_Marzo_2026.csv",
    "Registro_Ventas_Pan___Café_Ñusta_Marzo_2026.csv",
  ];
  expect(unpack(bundle.filename, ".")).toContain("Centro S.A");
  renameSync(join(folder, "Centro S.A"), join(folder, "bundle"));
  expect(readdirSync(join(folder, "bundle")).sort()).toEqual(names);
  const read = (name = "") => readFileSync(join(folder, "bundle", name), "utf8");

  expect(unpack(`bundle/${names[4]}`, "register")).toEqual([names[3]]);
  expect(readFileSync(join(folder, "register", names[3] ?? ""), "utf8")).toBe(read(names[3]));

  const [header, anonymous, company, ...rest] = read(names[7]).split("\r\n");
  expect(header).toMatch(/^\uFEFFPERIODO;FECHA_EMISION;/);
  expect(anonymous).toContain(';Sin Doc;-;"CLIENTES VARIOS";7.63;1.37;9.00;PEN;Aceptado;');
  expect(company).toContain(`;RUC;20100070970;"'=1+1 | Ñandú  S.A.C. Sur";7.63;`);
  expect(rest).toEqual([]);

  const guide = read(names[0]);
  expect(guide).toContain("- IGV Neto Resultante (Casilla 140): S/ -15.26 (SALDO A FAVOR)\r\n");
  for (const name of names.slice(1)) expect(guide).toContain(`. ${name}: `);
  expect(guide).toContain("\r\nTienda: Centro S.A.\r\n");
  expect(guide.split("\r\n").slice(-2)).toEqual([
    expect.stringContaining("1 nota de crédito por S/ 9.00 (base S/ 7.63, IGV S/ 1.37)"),
    "- BC01-3 del 31/03/2026, anula la boleta B001-7: base S/ 7.63, IGV S/ 1.37, total S/ 9.00",
  ]);
  for (const line of ["TIENDA;Centro S.A.", "anula la boleta B001-7", "también declara: Surco"]) {
    expect(read(names[5])).toContain(line);
  }
});

test("a store that declares alone isn't named apart from its business", () => {
  const { filename, content } = getFullBundle(emptyPeriod());
  expect(filename).toBe("Paquete_Contable_20601234565_2026_03.zip");
  expect(new TextDecoder().decode(content as Uint8Array)).not.toContain("Centro S.A");
});
