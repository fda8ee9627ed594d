/*
 * Checks the printed text of the order receipt, the delivery record and the device label. Blocks
 * are flattened to plain strings first, so the tests compare wording and order but not bold or
 * size. The shared facts carry neutral values, and a test overrides just what it is about.
 */
import { expect, test } from "vitest";
import type { ServiceOrderEvent } from "#core/db/records/serviceOrder";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { testTenant } from "../../../testing/records";
import { testServiceLine, testServiceOrder } from "../../../testing/serviceRecords";
import { normalizeServiceSettings } from "../orders/serviceSettingsRules";
import { serviceDeliveryBlocks } from "./deliveryPaperRules";
import { serviceLabelBlocks } from "./labelPaperRules";
import { paperBusiness } from "./paperBlockRules";
import { serviceReceiptBlocks } from "./receiptPaperRules";

/** What stands on the paper, line by line. */
const linesOf = (blocks: readonly PrintBlock[]): string[] =>
  blocks.flatMap((block) => {
    if (block.kind === "text") return [block.text];
    // Both halves of a row are joined with one blank; separators and feeds print no text and drop
    // out.
    return block.kind === "columns" ? [`${block.left} ${block.right}`] : [];
  });

/**
 * The blank after the 12 must vanish: the paper reads "Jr. Lima 12, Lima".
 */
const business = paperBusiness(testTenant({ address: "Jr. Lima 12 ", city: "Lima" }));
/**
 * Nothing is stored here, so the conditions expected below are those that normalizing undefined
 * yields.
 */
const settings = normalizeServiceSettings(undefined);
const known = { business, settings, unappliedCents: 0, originNumber: null, events: [] };
/**
 * The arguments stand after the spread, so the given amount wins over the 0 in known.
 */
const receipt = (order = testServiceOrder(), lines = [testServiceLine()], unappliedCents = 0) =>
  linesOf(serviceReceiptBlocks({ ...known, order, lines, unappliedCents }));

test("the order that a customer takes home", () => {
  // 05:05 UTC is 00:05 in Lima, which is five hours behind.
  const order = testServiceOrder({
    receivedAt: "2026-07-02T05:05:00.000Z",
    intakeChecks: ["PANTALLA_ROTA", "OTRA"],
    intakeNote: "Sin tapa",
    accessories: ["CHIP", "OTRO"],
    accessoriesNote: "Caja",
    promisedAt: "2026-07-05",
    warrantyDays: 90,
  });
  // Two at 50.00 make 100.00, less 5.00 gives 95.00. The cancelled line must leave no trace, and
  // the customer's own part is named without a price.
  const lines = [
    testServiceLine({ quantity: 2, discountCents: 500 }),
    testServiceLine({ id: "gone", description: "Anulada", status: "ANULADA" }),
    testServiceLine({ id: "own", kind: "CUSTOMER_PART", description: "Mica", unitPriceCents: 0 }),
  ];
  const paper = receipt(order, lines);
  expect(paper.slice(0, 27)).toEqual([
    "Panadería San Martín",
    "RUC 20601234567",
    "Jr. Lima 12, Lima",
    "ORDEN DE SERVICIO",
    "OS01-000001",
    "Recibido: 02/07/2026, 00:05",
    "Cliente: María Flores",
    "Celular: 987654321",
    "Equipo: Celular",
    "Marca y modelo: Samsung A54",
    "Accesorios recibidos:",
    "Chip, Otro, Caja",
    "Estado al recibir:",
    "Pantalla rota, OTRA. Sin tapa",
    "Falla que reporta el cliente:",
    "Pantalla rota",
    "Presupuesto:",
    "2 x Cambio de pantalla S/ 100.00",
    "Descuento: -S/ 5.00",
    "TOTAL PRESUPUESTO: S/ 95.00",
    "Repuesto del cliente: Mica",
    "Fecha estimada: 05/07/2026",
    "Garantía: 90 días desde la entrega",
    "Técnico: Luis",
    "CONDICIONES",
    "1. Respalde sus fotos y archivos antes de dejar el equipo. No respondemos por la información guardada.",
    "2. Si no acepta el presupuesto o el equipo no tiene arreglo, solo paga la revisión, si se cobró.",
  ]);
  // Taken from the end, so the number of conditions above doesn't matter.
  expect(paper.slice(-3)).toEqual([
    "_".repeat(30),
    "Firma del cliente",
    "NO ES COMPROBANTE DE PAGO",
  ]);
});

test("what was left on account stands on the order", () => {
  // 50.00 of work with 20.00 on account leaves 30.00.
  const paper = receipt(testServiceOrder(), [testServiceLine()], 2000);
  expect(paper).toEqual(expect.arrayContaining(["A cuenta: S/ 20.00", "SALDO: S/ 30.00"]));
});

test("without a budget the order says when there will be one", () => {
  const paper = receipt(testServiceOrder(), []);
  expect(paper).toContain("Por definir después de la revisión.");
  // Joined into one string, because on an array toContain finds whole lines only and would miss a
  // word inside one.
  expect(paper.join()).not.toContain("TOTAL");
  expect(paper).toContain("Ninguno");
});

test("a repair under warranty names the order whose warranty goes on", () => {
  // The same facts go to both papers, which must word the inherited warranty alike.
  const facts = { ...known, order: testServiceOrder(), lines: [], originNumber: "OS01-000007" };
  const text = "Garantía: Sigue la de la orden OS01-000007";
  expect(linesOf(serviceReceiptBlocks(facts))).toContain(text);
  expect(linesOf(serviceDeliveryBlocks(facts))).toContain(text);
});

test("a long fault is cut on the label", () => {
  // Index 4 is the fault, after number, name, phone and device.
  const faultOf = (reportedFault: string) =>
    linesOf(serviceLabelBlocks(testServiceOrder({ reportedFault })))[4];
  expect(faultOf("a".repeat(60))).toBe("a".repeat(60));
  expect(faultOf("a".repeat(61))).toBe(`${"a".repeat(57)}...`);
});

/**
 * The order is spread first for the fields it shares with an event; what follows replaces its id
 * and adds the change of status.
 */
const deliveredFrom = (from: string): ServiceOrderEvent => ({
  ...testServiceOrder(),
  id: from,
  orderId: "repair-1",
  kind: "STATUS",
  actorId: "user-1",
  payload: { from, to: "ENTREGADO" },
  at: "2026-07-03T15:00:00.000Z",
});

/**
 * Nothing here costs money, yet the record must still list the work.
 */
const free = { unitPriceCents: 0 };
const work = [
  testServiceLine({ ...free, id: "review", description: "Revisión del equipo" }),
  testServiceLine({ ...free, id: "warranty", description: "Garantía: Cambio de flex" }),
  testServiceLine({ ...free, id: "glass", kind: "PART", description: "Mica" }),
  testServiceLine({ ...free, id: "own", kind: "CUSTOMER_PART", description: "Tapa" }),
];

// A repaired device lists its work and parts, one returned unrepaired just the check. The
// customer's own part comes last in both cases.
test.each([
  ["LISTO", ["Reparado", "- Revisión del equipo", "- Garantía: Cambio de flex", "- Mica"]],
  ["NO_REPARADO", ["Se devuelve sin reparar", "- Revisión del equipo"]],
])("the record of a device that was delivered from %s", (from, result) => {
  // The same order serves both cases, so the result can only come from the status in the event.
  const order = testServiceOrder({
    status: "ENTREGADO",
    deliveredAt: "2026-07-03T15:00:00.000Z",
    warrantyDays: 30,
    warrantyUntil: "2026-08-02",
  });
  const paper = linesOf(
    serviceDeliveryBlocks({ ...known, order, lines: work, events: [deliveredFrom(from)] }),
  );
  // Keeps the sentence about the outcome, found by "repara", and the items that start with a dash.
  const told = paper.filter((line) => /repara|^- /i.test(line));
  expect(told).toEqual([...result, "- Tapa (sin garantía)"]);
  expect(paper.includes("Repuestos cambiados:")).toBe(from === "LISTO");
  // 3 July plus 30 days is 2 August.
  expect(paper).toContain("30 días, hasta el 02/08/2026.");
  expect(paper).toContain("Entregado: 03/07/2026, 10:00");
});
