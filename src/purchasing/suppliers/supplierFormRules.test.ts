/*
 * Covers the way of a supplier from record to typed form and back, the merge of an edit with what
 * another device stored, and the terms put into words. Most tests share one record, which has
 * unusual but valid terms. Conversion, validation and record building are run one after another,
 * because a loss in any of them would alter a supplier that was merely opened and saved.
 */
import { expect, test } from "vitest";
import { withOwnChanges } from "#core/changedFieldsRules";
import type { Supplier } from "#core/db/records/supplier";
import {
  emptySupplierForm,
  paymentTermOptions,
  type SupplierForm,
  supplierFormFromRecord,
  supplierFormToInput,
} from "./supplierFormRules";
import { newSupplier, type SupplierInput, validateSupplierInput } from "./supplierInputRules";
import { paymentTermsLabel, supplierCadenceText } from "./supplierTermRules";

/**
 * The visit days are given as 5, 1 and come out of newSupplier sorted as 1, 5. The 21 credit days
 * are on purpose not among the standard payment terms.
 */
const andes: Supplier = newSupplier(
  "sup-1",
  "tenant-1",
  {
    legalName: "Los Andes",
    ruc: "10000000006",
    leadTimeDays: 2,
    orderEveryDays: 7,
    visitDays: [5, 1],
    minimumOrderCents: 1250,
    creditDays: 21,
  },
  "2026-07-01T13:00:00.000Z",
);

// Blank, zero and unreadable are three different results: blank gives undefined, "0" stays 0 for
// the lead time but becomes undefined for credit, and "3.5" days or an amount with three decimals
// gives NaN.
test.each<[Partial<SupplierForm>, SupplierInput]>([
  [{ minimumOrder: "12,5" }, { minimumOrderCents: 1250 }],
  [{ minimumOrder: " S/ 12.50 " }, { minimumOrderCents: 1250 }],
  [{ minimumOrder: " " }, { minimumOrderCents: undefined }],
  [{ minimumOrder: "12.345" }, { minimumOrderCents: Number.NaN }],
  [{ leadTimeDays: "3 " }, { leadTimeDays: 3 }],
  [{ leadTimeDays: "0" }, { leadTimeDays: 0 }],
  [{ orderEveryDays: "3.5" }, { orderEveryDays: Number.NaN }],
  [{ orderEveryDays: "tres" }, { orderEveryDays: Number.NaN }],
  [{ creditDays: "0" }, { creditDays: undefined }],
  [{ creditDays: "30" }, { creditDays: 30 }],
])("what was typed as %o is read as %o", (typed, read) => {
  expect(supplierFormToInput({ ...emptySupplierForm("Ana"), ...typed })).toMatchObject(read);
});

test("a supplier goes through the form unchanged, also with terms that the form doesn't offer", () => {
  const form = supplierFormFromRecord(andes);
  expect(form).toMatchObject({ minimumOrder: "12.50", creditDays: "21", whatsapp: "" });
  const input = supplierFormToInput(form);
  expect(validateSupplierInput(input)).toEqual({});
  // Equality of the whole record shows that the empty texts of the form, such as whatsapp, vanish
  // again instead of being stored as "".
  expect(newSupplier(andes.id, andes.tenantId, input, andes.createdAt)).toEqual(andes);
  // A term outside the fixed list is added at its end, so the form can show 21 days without
  // changing them.
  expect(paymentTermOptions("21").at(-1)).toEqual({ value: "21", label: "Crédito 21 días" });
});

test("an edit changes only what was typed: another device may have changed the rest", () => {
  const opened = supplierFormToInput(supplierFormFromRecord(andes));
  const typed = { ...opened, legalName: "Andes Perú", creditDays: undefined, visitDays: [1, 5, 6] };
  // Stands for the record after another device added a WhatsApp number and moved the lead time
  // from 2 to 4. The form still says 2, but as that equals opened it isn't an own change, and 4
  // has to survive.
  const stored = { ...andes, whatsapp: "987654321", leadTimeDays: 4 };
  const merged = withOwnChanges<SupplierInput>(opened, typed, stored);
  expect(merged).toMatchObject({
    ...{ legalName: "Andes Perú", visitDays: [1, 5, 6], whatsapp: "987654321", leadTimeDays: 4 },
  });
  // Emptying a field is a change too: 21 became undefined by hand, so the stored 21 must not come
  // back.
  expect(merged.creditDays).toBeUndefined();
});

test("the terms in words", () => {
  expect(supplierCadenceText(andes)).toBe("Entrega en 2 d · Pedido cada 7 d · Visita Lun, Vie");
  // A lead time of 0 is a known value and has to be shown, not dropped like a missing one.
  expect(supplierCadenceText({ ...andes, leadTimeDays: 0 })).toMatch(/^Entrega en 0 d/);
  const plain = newSupplier("sup-2", "tenant-1", { legalName: "Ana" }, andes.createdAt);
  expect([supplierCadenceText(plain), paymentTermsLabel(plain.creditDays)]).toEqual([
    "Sin datos",
    "Contado",
  ]);
});
