/*
 * Offers the origin's products for the transfer through a searchable list, the camera or a
 * keyboard scanner. All three end in add, which checks the product against the lines, passes an
 * update function to the parent and answers with a ScanResult. Products without stock are left out
 * of the list but can still be scanned, and the answer then says that there is no stock instead of
 * calling the code unknown.
 */
import { PackageSearch } from "lucide-react";
import { useMemo, useState } from "react";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { scanBeep } from "#app/scanner/scanBeep";
import type { ScanResult } from "#app/scanner/scanRules";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { FieldHeading } from "#app/widgets/Field";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { SearchInput } from "#app/widgets/SearchInput";
import { shortList } from "#app/widgets/shortList";
import { showToast } from "#app/widgets/toasts";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import type { Product } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import { addDispatchLine, additionProblem, type DispatchLines } from "./dispatchLineRules";
import styles from "./OriginCatalogPanel.module.css";

interface OriginCatalogPanelProps {
  products: readonly Product[];
  lines: DispatchLines;
  onChange: (update: (current: DispatchLines) => DispatchLines) => void;
}

const mostListed = 30;

/** What the origin can send. */
export function OriginCatalogPanel({ products, lines, onChange }: OriginCatalogPanelProps) {
  const [search, setSearch] = useState("");
  // Combos are missing from both the list and the code index, so the code of a combo alone is
  // answered as not found.
  const transferable = useMemo(() => products.filter(({ combo }) => !combo), [products]);
  // Depends on the products only, so typing in the search field doesn't build the index again.
  const codes = useMemo(() => buildBarcodeIndex(transferable), [transferable]);
  // Search and product texts go through the same searchText before they are compared. An empty
  // result matches everything in stock, since each text includes the empty string.
  const wanted = searchText(search);
  const found = transferable.filter(
    ({ currentStock, name, category }) =>
      currentStock > 0 && [name, category].some((text) => searchText(text).includes(wanted)),
  );
  const { listed, moreText } = shortList(found, mostListed);

  // The problem is read from the lines of this render to have a message at once. addDispatchLine
  // checks again on the current lines, so two quick scans of one product still make one line.
  function add(product: Product): ScanResult {
    const problem = additionProblem(lines, product);
    if (problem) return { ok: false, message: problem };
    onChange((current) => addDispatchLine(current, product));
    return { ok: true, message: `Agregado: ${product.name}` };
  }

  // Inside, found is the result of the code lookup and hides the filtered list of the same name.
  function takeCode(code: string): ScanResult {
    const found = lookupBarcode(codes, code);
    return found
      ? add(found.product)
      : { ok: false, message: `No hay un producto con el código ${code} en el origen` };
  }

  useKeyboardWedgeScanner({
    enabled: true,
    // The camera button gets the ScanResult back from takeCode. This callback returns nothing, so
    // the outcome has to be told here, by a beep and a toast.
    onScan(code) {
      const { ok, message } = takeCode(code);
      scanBeep(ok ? "success" : "error");
      showToast(message, ok ? "SUCCESS" : "ERROR");
    },
  });

  return (
    <section className={styles.panel}>
      <FieldHeading title="2. Catálogo Disponible en Origen">
        <CameraScanButton
          mode="CONTINUOUS"
          title="Escanear productos del traslado"
          onCode={takeCode}
        />
      </FieldHeading>
      <SearchInput
        value={search}
        onChange={setSearch}
        placeholder="Filtrar por nombre o categoría..."
      />
      {listed.length === 0 ? (
        <EmptyState
          icon={PackageSearch}
          title={wanted ? "No hay stock de lo que buscas" : "Esta tienda no tiene stock"}
          description="Solo se envía lo que hay en la tienda de origen. Para enviar desde otra, cámbiate a ella en Administrar Tiendas."
        />
      ) : (
        <div className={styles.list}>
          <PhoneListGroup label="Catálogo disponible en origen">
            {listed.map((product) => {
              // An added product keeps its row with a disabled button, so the list doesn't shift
              // under the user's finger.
              const isAdded = lines.some(({ productId }) => productId === product.id);
              return (
                <PhoneListRow
                  key={product.id}
                  title={product.name}
                  subtitle={`${product.category} · Stock: ${product.currentStock} ${product.unit}`}
                  actions={
                    <ActionButton
                      label={isAdded ? "Agregado" : "+ Agregar"}
                      aria-label={`${isAdded ? "Agregado" : "Agregar"}: ${product.name}`}
                      variant="secondary"
                      size="sm"
                      disabled={isAdded}
                      onClick={() => add(product)}
                    />
                  }
                />
              );
            })}
          </PhoneListGroup>
        </div>
      )}
      {moreText && <p>{moreText}</p>}
    </section>
  );
}
