import { Camera } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { CameraScanner } from "#app/scanner/CameraScanner";
import type { ScanResult } from "#app/scanner/scanRules";
import { useFormFactor } from "#app/widgets/formFactor";
import { ProductFormModal } from "#catalog/productForm/ProductFormModal";
import type { Product } from "#core/db/records/product";
import { ProductDuplicateIndex } from "../productDuplicateRules";
import { QuickProductSheet } from "../QuickProductSheet";
import type { QuickProductDraft } from "../quickProductRules";
import styles from "./BurstScan.module.css";
import { ExistingCodeDialog } from "./ExistingCodeDialog";

export interface BurstScanProps {
  /** The store's products, as the frame holds them. */
  products: readonly Product[];
  /** Resolves once the frame's list holds what was stored. */
  onRefresh: () => Promise<void>;
  /** Opens the screen's own editor. */
  onOpenProduct: (product: Product) => void;
}

/** What is open over the screen, one at a time. */
type LauncherState =
  | { readonly kind: "NONE" }
  | { readonly kind: "SCAN" }
  | { readonly kind: "EXISTING"; readonly product: Product }
  | { readonly kind: "SHEET"; readonly barcode: string }
  | { readonly kind: "DETAILS"; readonly draft: QuickProductDraft };

const none: LauncherState = { kind: "NONE" };
const scan: LauncherState = { kind: "SCAN" };

/** One article after the other: the camera reads a code, a sheet takes the rest, and the camera is back. */
export function BurstScan({ products, onRefresh, onOpenProduct }: BurstScanProps) {
  const { isKeyboardUp } = useFormFactor();
  const [state, setState] = useState(none);
  const [saved, setSaved] = useState<readonly Product[]>([]);
  /** Where the camera leads when it closes. */
  const next = useRef<LauncherState>(none);
  /** The article may still lie there when the camera opens again. */
  const [lastCode, setLastCode] = useState<string>();

  // What was just saved counts before the frame's list holds it.
  const known = useMemo(
    () => new ProductDuplicateIndex([...saved, ...products]),
    [saved, products],
  );

  function startScanning() {
    setLastCode(undefined);
    setState(scan);
  }

  function handleCode(code: string): ScanResult {
    const product = known.byCode(code);
    next.current = product ? { kind: "EXISTING", product } : { kind: "SHEET", barcode: code };
    setLastCode(code);
    return {
      ok: !product,
      message: product ? `Ya existe: ${product.name}` : `Código nuevo ${code}`,
      close: true,
    };
  }

  function closeScanner() {
    setState(next.current);
    next.current = none;
  }

  function openProduct(product: Product) {
    setState(none);
    onOpenProduct(product);
  }

  switch (state.kind) {
    case "NONE":
      // It would lie over what a search finds.
      return (
        !isKeyboardUp && (
          <div className={styles.room}>
            <button
              type="button"
              aria-label="Escanear en ráfaga"
              className={styles.button}
              onClick={startScanning}
            >
              <Camera size={24} />
            </button>
          </div>
        )
      );
    case "SCAN":
      return (
        <CameraScanner
          mode="CONTINUOUS"
          title="Escanear productos nuevos"
          onCode={handleCode}
          onClose={closeScanner}
          readBefore={lastCode}
        />
      );
    case "EXISTING":
      return (
        <ExistingCodeDialog
          product={state.product}
          onContinue={() => setState(scan)}
          onOpen={() => openProduct(state.product)}
          onClose={() => setState(none)}
        />
      );
    case "SHEET":
      return (
        <QuickProductSheet
          isBurst
          products={products}
          initialBarcode={state.barcode}
          onClose={() => setState(scan)}
          onSaved={(product) => {
            setSaved((others) => [product, ...others]);
            return onRefresh();
          }}
          onFinished={(_product, goesOn) => setState(goesOn ? scan : none)}
          onOpenExisting={openProduct}
          onMoreDetails={(draft) => setState({ kind: "DETAILS", draft })}
        />
      );
    case "DETAILS":
      return (
        <ProductFormModal
          isOpen
          productToEdit={null}
          products={products}
          initialDraft={state.draft}
          onClose={() => setState(none)}
          onSaved={onRefresh}
        />
      );
  }
}
