import { useMemo, useState } from "react";
import { isBakery } from "#admin/stores/businessTypeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { formatFixed } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import { brandFromProductName, canonicalBrand, distinctBrands } from "../brands/brandRules";
import { canonicalCategory, categoriesByName } from "../categories/categoryRules";
import { compressImageFile } from "../photos/compressImage";
import type { PackSuggestion } from "./packSuggestionRules";
import { duplicateMessage, ProductDuplicateIndex } from "./productDuplicateRules";
import {
  buildQuickProductPayload,
  emptyQuickDraft,
  nextQuickDraft,
  type QuickProductDraft,
  type QuickProductErrors,
  validateQuickProduct,
} from "./quickProductRules";
import { readPackPicture, usePackSuggestion } from "./usePackSuggestion";

interface QuickProductFormOptions {
  products: readonly Product[];
  initialBarcode: string;
  /** Where a product without stock can't be sold, and this one is about to be. */
  needsStock: boolean;
  /** What comes after the product is stored. It can't undo that. */
  onSaved: (product: Product) => Promise<void>;
}

/** What is typed about a new article, what speaks against it, and what the base catalogue knows about it. */
export function useQuickProductForm(options: QuickProductFormOptions) {
  const { products, initialBarcode, needsStock, onSaved } = options;
  const { store, storeId } = useSession();
  const [draft, setDraft] = useState({ ...emptyQuickDraft, barcode: initialBarcode });
  const [errors, setErrors] = useState<QuickProductErrors>({});
  const [refusals, setRefusals] = useState(0);
  const [saved, setSaved] = useState<readonly Product[]>([]);
  const [handledCode, setHandledCode] = useState("");
  /** What the article before left in the fields: nobody typed it for this one. */
  const [carried, setCarried] = useState<QuickProductDraft | null>(null);
  /** The price among it: it is sold only after somebody has been in its field. */
  const [isPriceUnseen, setIsPriceUnseen] = useState(false);

  // What was just saved counts before the frame's list holds it.
  const known = useMemo(() => [...saved, ...products], [saved, products]);
  const duplicates = useMemo(() => new ProductDuplicateIndex(known), [known]);
  const brands = useMemo(() => distinctBrands(known), [known]);
  const duplicate = duplicates.find(draft);
  const code = draft.barcode.trim();
  const found = usePackSuggestion(store?.businessType, draft.barcode);

  /** `isNext`: the same sheet goes on with another article. */
  const save = useAction(async (isNext: boolean, onDone: (product: Product) => void) => {
    const check = validateQuickProduct(draft, { needsStock });
    if (!check.ok) return refuse(check.errors);
    if (duplicate) throw new Error(duplicateMessage(duplicate));
    if (isPriceUnseen) return refuse({ price: "Es el del anterior: confírmalo o cámbialo." });
    setErrors({});

    const brand = canonicalBrand(check.value.brand ?? "", brands);
    const category = canonicalCategory(check.value.category, categoriesByName(known));
    const value = { ...check.value, category, ...(brand && { brand }) };
    const product = await serviceRegistry.inventory
      .saveProduct({
        productPayload: buildQuickProductPayload(value, isBakery(store?.businessType)),
        tenantId: storeId,
      })
      .catch((cause: unknown) => {
        console.error("[productos] No se pudo guardar el producto", cause);
        throw new Error("No se pudo guardar el producto. Intenta de nuevo.", { cause });
      });
    setSaved((others) => [product, ...others]);
    if (isNext) {
      setDraft(nextQuickDraft); // at once: the next code may be on its way
      setCarried(draft);
      setIsPriceUnseen(true);
      setHandledCode("");
    }
    await onSaved(product).catch((cause: unknown) => console.error("[productos]", cause));
    onDone(product);
  });

  function refuse(found: QuickProductErrors) {
    setErrors(found);
    setRefusals((count) => count + 1);
  }

  const keepPhoto = useAction(async (picture: File) => {
    const { dataUrl } = await compressImageFile(picture, 400, 400, 0.8).catch((cause) => {
      throw new Error("No se pudo procesar la foto. Intenta con otra.", { cause });
    });
    setField("imageUrl", dataUrl);
  });

  function setField(field: keyof QuickProductDraft, text: string) {
    setDraft((current) => ({ ...current, [field]: text }));
    setErrors(({ [field]: _, ...others }) => others);
    save.clearError();
    keepPhoto.clearError();
  }

  function applySuggestion(item: PackSuggestion) {
    setDraft((current) => {
      const fill = (field: "price" | "costPrice" | "brand", suggested = "") => {
        const isTyped = current[field].trim() && current[field] !== carried?.[field];
        return isTyped ? current[field] : suggested || current[field];
      };
      return {
        ...current,
        name: item.name,
        category: item.category || current.category,
        price: fill("price", suggestedAmount(item.price)),
        costPrice: fill("costPrice", suggestedAmount(item.costPrice)),
        brand: fill("brand", brandFromProductName(item.name, brands)),
      };
    });
    if (item.price > 0) setIsPriceUnseen(false);
    setErrors({});
    setHandledCode(code);
    void readPackPicture(item.id).then((picture) => {
      if (!picture) return;
      // It may come late: by then there can be another article here, or a photo that somebody took.
      setDraft((current) =>
        current.barcode === draft.barcode && current.imageUrl === draft.imageUrl
          ? { ...current, imageUrl: picture }
          : current,
      );
    });
  }

  return {
    draft,
    setField,
    seePrice: () => setIsPriceUnseen(false),
    errors,
    /** How many times the fields were found wrong. */
    refusals,
    brands,
    /** Not while it is saved: by then it is its own. */
    duplicate: save.isRunning ? undefined : duplicate,
    suggestion: duplicate || code === handledCode ? undefined : found,
    applySuggestion,
    dismissSuggestion: () => setHandledCode(code),
    keepPhoto,
    save,
    saveError: save.error ?? keepPhoto.error,
    /** Since the sheet was opened, the newest first. */
    saved,
  };
}

export type QuickProductForm = ReturnType<typeof useQuickProductForm>;

const suggestedAmount = (amount: number): string => (amount > 0 ? formatFixed(amount, 2) : "");
