/*
 * Runs the ticket functions one after another, as touches, key presses and scans would, and checks
 * the quantities, selection and notices that result. The tickets built at the top are shared
 * between tests; that works because the ticket functions return new tickets and leave the given
 * one unchanged. Quantities are held to two limits, 99 for counting and 999 for typing or
 * measuring, and a change of quantity costs the line its discount.
 */
import { expect, test } from "vitest";
import { applyLineDiscounts } from "#pos/sales/cartRules";
import { testProduct } from "../../../../testing/records";
import { scanIntoTicket } from "./scanRules";
import {
  addProduct,
  chooseKeypadMode,
  emptyTicket,
  pressNumpad,
  removeLine,
  selectLine,
  setLineQuantity,
  stepLine,
  type Ticket,
  withStockOfNow,
} from "./ticketRules";

const sixPack = { id: "six", name: "Six pack", unitsPerPackage: 6, price: 19 };
const soda = testProduct({ id: "soda", name: "Gaseosa", price: 3.5, packagings: [sixPack] });
const cheese = testProduct({ id: "cheese", name: "Queso", price: 24, unit: "KG" });
const cake = testProduct({ id: "cake", name: "Torta", saleMode: "SIZES", packagings: [sixPack] });

/**
 * A loose line's key is the product's id, which is why the id can be passed as the key. The
 * quantity goes through the clamp of `setLineQuantity`, so it may pass 99 but not 999.
 */
const ticketOf = (quantity: number, product = soda): Ticket =>
  setLineQuantity(addProduct(emptyTicket, product).ticket, product.id, quantity).ticket;
const packed = addProduct(emptyTicket, soda, sixPack).ticket;
const quantities = ({ lines }: Ticket) => lines.map(({ quantity }) => quantity);
/**
 * Takes 1 sol off the loose soda line; the map is keyed by line, not by package or position.
 */
const withDiscount = (ticket: Ticket): Ticket => ({
  ...ticket,
  lines: applyLineDiscounts(ticket.lines, new Map([["soda", 1]])),
});
const lostDiscount = "Se quito el descuento de Gaseosa: cambio la cantidad";

const countedFull = "No se agregó: para más de 99, escribe la cantidad de Gaseosa";
const full = "No se agrego: Gaseosa pasaria de 999 en una linea";

// Without a quantity the touch counts as 1 and must end at 99 or below: 98.5 + 1 = 99.5 is
// refused, not cut to 99. The limit of 999 is tested first, so 999 + 1 gives that notice. A given
// quantity skips the limit of 99: 600 + 399 = 999 passes, 600 + 500 = 1100 doesn't.
test.each([
  ["a touch adds one", ticketOf(98), undefined, 99, undefined],
  ["touches stop at 99", ticketOf(99), undefined, 99, countedFull],
  ["and add no half", ticketOf(98.5), undefined, 98.5, countedFull],
  ["a typed quantity above that stays", ticketOf(150), undefined, 150, countedFull],
  ["the highest one, too", ticketOf(999), undefined, 999, full],
  ["measured quantities add up exactly", ticketOf(0.1), 0.2, 0.3, undefined],
  ["and may pass 99", ticketOf(600), 399, 999, undefined],
  ["but not 999", ticketOf(600), 500, 600, full],
])("adding: %s", (_case, ticket, quantity, expected, notice) => {
  const change = addProduct(ticket, soda, undefined, quantity);
  expect(quantities(change.ticket)).toEqual([expected]);
  expect(change.notice).toBe(notice);
});

test("a code that adds nothing says so, and the quantity typed next is that of its line", () => {
  // Cheese is added last and so is selected. The refused scan has to move the selection to soda,
  // or the 120 typed below would land on the cheese.
  const ticket = addProduct(withDiscount(ticketOf(99)), cheese).ticket;
  const read = scanIntoTicket(ticket, "775123", { product: soda }, true);
  expect(read).toMatchObject({ isAdded: false, message: countedFull });
  // The same array, not just an equal one: `scanIntoTicket` and the cart hook tell by identity
  // whether lines changed.
  expect(read.ticket.lines).toBe(ticket.lines); // the discount as well
  const typed = [..."120"].reduce((current, key) => pressNumpad(current, key).ticket, read.ticket);
  expect(quantities(typed)).toEqual([120, 1]);
});

test("what has no price isn't given away; the price of the chosen pack counts", () => {
  const candle = testProduct({ id: "candle", name: "Vela", price: 0, packagings: [sixPack] });
  const notice = "No se agregó: Vela no tiene precio. Escríbelo en Productos y precios.";
  expect(addProduct(packed, candle)).toEqual({ ticket: packed, notice });
  // The product costs 0 but the pack 19, and the pack's price decides whether the line can be
  // sold.
  expect(addProduct(emptyTicket, candle, sixPack).ticket.lines).toMatchObject([{ subtotal: 19 }]);
  const read = scanIntoTicket(packed, "775123", { product: candle }, true);
  expect(read).toEqual({ ticket: packed, message: notice, isAdded: false });
});

// Packages are rounded and then held between 1 and 999, so 2.5 becomes 3 and 0 becomes 1. Loose
// lines aren't rounded, just held between 0.001 and 999.
test.each([
  ["a package is never a fraction", packed, "soda:six", 2.5, 3],
  ["nor less than one", packed, "soda:six", 0, 1],
  ["a loose line can be tiny", ticketOf(1), "soda", 0, 0.001],
  ["nothing passes 999", ticketOf(1), "soda", 2000, 999],
])("setting: %s", (_case, ticket, key, wanted, expected) => {
  expect(quantities(setLineQuantity(ticket, key, wanted).ticket)).toEqual([expected]);
});

test("a discount goes when the quantity changes, and only then", () => {
  const ticket = withDiscount(ticketOf(999));
  expect(ticket.lines[0]?.subtotal).toBe(3495.5);
  // 2000 is cut to 999, which the line already has, so the ticket comes back untouched with its
  // discount: 999 x 3.50 - 1 = 3495.50.
  expect(setLineQuantity(ticket, "soda", 2000)).toEqual({ ticket });

  // Both ways end at 2, one set directly and one counted down as 999 - 997. The line is rebuilt
  // without its discount, so the subtotal is the full 2 x 3.50 = 7.
  for (const change of [setLineQuantity(ticket, "soda", 2), stepLine(ticket, "soda", -997)]) {
    expect(change.notice).toBe(lostDiscount);
    expect(change.ticket.lines).toEqual([{ product: soda, quantity: 2, subtotal: 7 }]);
  }
  expect(addProduct(withDiscount(ticketOf(2)), soda).notice).toBe(lostDiscount);
});

test("a line counted down to nothing keeps its selection; a removed one hands it on", () => {
  const two = addProduct(ticketOf(1), cheese).ticket;
  const counted = stepLine(two, "soda", -1).ticket;
  expect(counted).toMatchObject({ lines: [{ product: cheese }], selectedKey: "soda" });
  // The selected key no longer matches a line, so the digit is kept as typed text but changes no
  // quantity. Were the selection handed on, the cheese would become 5.
  expect(quantities(pressNumpad(counted, "5").ticket)).toEqual([1]);

  expect(removeLine(two, "cheese").selectedKey).toBe("soda");
  expect(removeLine(two, "soda").selectedKey).toBe("cheese");
  expect(removeLine(ticketOf(1), "soda").selectedKey).toBeNull();
});

// A package's number is cut, not rounded, while typing: 2.7 gives 2, and 0.4 gives 0, which is
// raised to 1. A bare 0 is no quantity yet, so the line keeps its 3. A second point is ignored,
// and so is a seventh character; 123456 is then held to 999.
test.each([
  ["12", ticketOf(1), 12],
  ["0.5", ticketOf(1, cheese), 0.5],
  ["1.5", ticketOf(1), 1.5],
  ["2.7", packed, 2],
  ["0.4", packed, 1],
  ["0", ticketOf(3), 3],
  ["1..25", ticketOf(1), 1.25],
  ["1234567", ticketOf(1), 999],
  ["12 <", ticketOf(1), 1], // the last digit taken back
])("typing %s", (keys, ticket, expected) => {
  const typed = [...keys.replace(" ", "")].reduce(
    (current, key) => pressNumpad(current, key === "<" ? "Backspace" : key).ticket,
    ticket,
  );
  expect(quantities(typed)).toEqual([expected]);
});

test("half a package isn't left out without a word", () => {
  expect(pressNumpad(packed, ".").notice).toMatch(/números enteros/);
});

test("after the key for prices the next product, line or ticket takes quantities again", () => {
  const { ticket, notice } = chooseKeypadMode(ticketOf(1), "PRICE");
  expect(notice).toMatch(/precios vienen del catálogo/);
  const typed = pressNumpad(ticket, "3");
  // The digit is stored even though it changes no line, so that Backspace has something to take
  // back before it removes a product.
  expect(typed).toEqual({ ticket: { ...ticket, typed: "3" }, notice });
  for (const next of [
    addProduct(ticket, cheese).ticket,
    addProduct(removeLine(ticket, "soda"), soda).ticket,
    selectLine(ticket, "soda"),
    chooseKeypadMode(ticket, "QTY").ticket,
  ]) {
    expect(quantities(pressNumpad(next, "3").ticket).at(-1)).toBe(3);
  }
});

// The pending "1" is what makes this telling: if a step failed to clear it, the 3 would be read as
// 13.
test("typing begins anew on another line, after any other change, and after a refused code", () => {
  const typed = pressNumpad(ticketOf(1), "1").ticket;
  for (const next of [
    addProduct(typed, cheese).ticket,
    addProduct(typed, soda).ticket,
    selectLine(typed, "soda"),
    stepLine(typed, "soda", 1).ticket,
    scanIntoTicket(typed, "775123", undefined, true).ticket,
  ]) {
    expect(quantities(pressNumpad(next, "3").ticket).at(-1)).toBe(3);
  }
});

test("a scanned code adds what it names, or says why not", () => {
  const scan = (match: Parameters<typeof scanIntoTicket>[2], ticket = emptyTicket, allow = false) =>
    scanIntoTicket(ticket, "775123", match, allow);
  // 11 units hold one six pack but not two, since 6 + 6 = 12. The second is refused unless
  // negative stock is allowed.
  const stocked = { ...soda, currentStock: 11 };

  expect(scan(undefined)).toEqual({
    ticket: emptyTicket,
    isAdded: false,
    message: 'Codigo no encontrado: "775123"',
  });
  const gone = scanIntoTicket(emptyTicket, "775123", { product: soda }, true, "No queda hoy");
  expect(gone).toEqual({ ticket: emptyTicket, isAdded: false, message: "No queda hoy" });
  expect(scan({ product: cake }).message).toBe("Torta se vende por tamaño: tócalo y elige");
  // The pack already names the size, so there is nothing left to choose.
  expect(scan({ product: cake, packaging: sixPack }).isAdded).toBe(true);
  expect(scan({ product: soda })).toMatchObject({
    isAdded: true,
    message: "Escaneado: Gaseosa (S/ 3.50)",
  });

  const dearer = { product: { ...soda, price: 4 } };
  expect(scan(dearer, ticketOf(1)).message).toBe("Escaneado: Gaseosa (S/ 3.50)"); // as it is charged

  const first = scan({ product: stocked, packaging: sixPack });
  expect(first.message).toBe("Escaneado: Six pack x6 de Gaseosa (S/ 19.00)");
  expect(scan({ product: stocked, packaging: sixPack }, first.ticket)).toMatchObject({
    isAdded: false,
    message: "Stock insuficiente para Six pack de Gaseosa",
  });
  expect(scan({ product: stocked, packaging: sixPack }, first.ticket, true).isAdded).toBe(true);
  // The product was added, and the notice travels beside the success message instead of replacing
  // it.
  expect(scan({ product: soda }, withDiscount(ticketOf(2))).notice).toBe(lostDiscount);
});

test("a delivery shows on the ticket at once, and changes no price", () => {
  const ticket = ticketOf(2, { ...soda, currentStock: 0 });
  // Just `currentStock` is copied from the product of now; the price stays at 3.50 although the
  // catalogue says 4.
  const { lines } = withStockOfNow(ticket, [{ ...soda, currentStock: 48, price: 4 }]);
  expect(lines).toMatchObject([{ quantity: 2, product: { currentStock: 48, price: 3.5 } }]);
  expect(withStockOfNow(ticket, []).lines).toEqual(ticket.lines); // somebody deleted it
});
