import { formatFixed } from "#core/db/money/numbers";
import { type ComboForm, newComboForm } from "../editor/comboFormRules";
import type { SmartBundleRecommendation } from "./bundleTextRules";

const longestName = 80;

/** A proposed pack as the form of a new one: nothing is stored until somebody saves it. */
export function formOfRecommendation(bundle: SmartBundleRecommendation, sku: string): ComboForm {
  const { items, tractionSkuId, slowMoverSkuId } = bundle;
  const components =
    items.length > 0
      ? items.map(({ productId, quantity }) => ({ productId, quantity }))
      : [tractionSkuId, slowMoverSkuId].map((productId) => ({ productId, quantity: 1 }));
  return {
    ...newComboForm(),
    name: bundle.bundleName.slice(0, longestName),
    sku,
    slots: components.map((component) => (component.productId ? component : null)),
    promoPrice: formatFixed(bundle.finalPrice, 2),
  };
}
