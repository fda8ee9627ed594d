/*
 * Converts a repair line between the text of its form and the fields that are stored. A form
 * begins empty, as a review, from a stored line or from a catalogue product, and validation turns
 * any of them into numbers and cents. Amounts and quantities remain strings until then, so
 * half-typed input is never lost. The review is ordinary labour with a fixed description, and that
 * description is how it is recognised later.
 */
import { formatCents } from "#core/db/money/cents";
import { formatFixed } from "#core/db/money/numbers";
import { commaQuantityError, parseQuantityInput } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product, ProductUnit } from "#core/db/records/product";
import type {
  ServiceLineId,
  ServiceLineKind,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import type { ServiceLineFields } from "../lines/serviceLineRules";
import { reviewLineDescription } from "../orders/serviceOrderRules";
import { typedCents } from "../typedCentsRules";

/** A line as typed. */
export interface LineForm {
  readonly kind: ServiceLineKind;
  /** Labour with a name and a form of its own: looking at the device. */
  readonly isReview: boolean;
  /**
   * Required for a part or a product, optional for labour.
   */
  readonly productId?: ProductId | undefined;
  readonly description: string;
  readonly quantity: string;
  readonly price: string;
  readonly cost: string;
}

/**
 * The price starts blank and not at zero, so that a charged line needs a deliberate entry: "0"
 * passes, an empty field doesn't.
 */
export const emptyLineForm = (kind: ServiceLineKind = "LABOR"): LineForm => ({
  kind,
  isReview: false,
  description: "",
  quantity: "1",
  price: "",
  cost: "",
});

export const reviewLineForm: LineForm = {
  ...emptyLineForm(),
  isReview: true,
  description: reviewLineDescription,
};

/**
 * No flag for a review is stored, so it is derived from the kind and the exact description.
 */
export const lineFormFromLine = (line: ServiceOrderLine): LineForm => ({
  kind: line.kind,
  isReview: line.kind === "LABOR" && line.description === reviewLineDescription,
  productId: line.productId,
  description: line.description,
  quantity: String(line.quantity),
  price: formatCents(line.unitPriceCents),
  cost: formatCents(line.unitCostCents),
});

/**
 * Replaces the description and both amounts, but keeps the kind and the quantity already typed. A
 * price of 15 becomes "15.00".
 */
export const lineFormFromProduct = (form: LineForm, product: Product): LineForm => ({
  ...form,
  productId: product.id,
  description: product.name,
  price: formatFixed(product.price, 2),
  cost: formatFixed(product.costPrice, 2),
});

/** The line as it can be stored. Fails with the first thing that is missing or wrong. */
export function validateLineForm(
  form: LineForm,
  id: ServiceLineId,
  unit?: ProductUnit,
): ServiceLineFields {
  const { kind, isReview, productId } = form;
  const isFree = kind === "CUSTOMER_PART";
  // A review ignores the typed description, since a different text would make it open as plain
  // labour later.
  const description = isReview ? reviewLineDescription : form.description.trim();
  const quantity = parseQuantityInput(form.quantity, unit);
  const hasPrice = form.price.trim() !== "";
  if ((kind === "PART" || kind === "PRODUCT") && !productId) {
    throw new Error("Elige el producto del inventario");
  }
  if (!description) throw new Error("Escribe la descripción");
  if (isReview && !hasPrice) throw new Error("Escribe el costo de la revisión");
  // Written as a negation so that NaN is refused too, which a test for zero or less would let
  // through.
  if (!(quantity > 0)) {
    throw new Error(commaQuantityError(form.quantity, unit) ?? "La cantidad debe ser mayor a 0");
  }
  if (!isFree && !hasPrice) throw new Error("Escribe el precio");

  // What the customer brought costs nothing, whatever the fields hold. For the rest, null means
  // the text couldn't be read as an amount.
  const unitPriceCents = isFree ? 0 : formAmount(form.price);
  const unitCostCents = isFree ? 0 : formAmount(form.cost);
  if (unitPriceCents === null || unitCostCents === null) {
    throw new Error("Escribe los montos con hasta 2 decimales");
  }
  if (unitPriceCents < 0 || unitCostCents < 0) {
    throw new Error("Los montos no pueden ser negativos");
  }
  // An outside part, a customer's part and a review drop any product id the form carries.
  const isListed = kind !== "OUTSIDE_PART" && !isFree && !isReview;
  return {
    id,
    kind,
    ...(isListed && productId && { productId }),
    description,
    quantity,
    unitPriceCents,
    unitCostCents,
  };
}

/**
 * "12,5" is read as "12.5" and gives 1250 cents. Blank gives 0, which matters for the optional
 * cost; a blank price has been refused before this runs.
 */
const formAmount = (text: string) => (text.trim() ? typedCents(text.replace(",", ".")) : 0);
