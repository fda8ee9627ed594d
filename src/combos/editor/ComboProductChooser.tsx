import { useId, useMemo, useState } from "react";
import { useKeyboardWedgeScanner } from "#app/scanner/useKeyboardWedgeScanner";
import { classNames } from "#app/widgets/classNames";
import { ModalShell } from "#app/widgets/ModalShell";
import { SearchInput } from "#app/widgets/SearchInput";
import { shortList } from "#app/widgets/shortList";
import { ProductPicture } from "#catalog/catalogScreen/ProductPicture";
import { moneyText } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import styles from "./ComboProductChooser.module.css";
import { choosableProducts } from "./productChoiceRules";

interface ComboProductChooserProps {
  products: readonly Product[];
  /** In the other slots. */
  takenIds: readonly ProductId[];
  onChoose: (productId: ProductId) => void;
  onClose: () => void;
}

const mostListed = 60;

export function ComboProductChooser(props: ComboProductChooserProps) {
  const { products, takenIds, onChoose, onClose } = props;
  const id = useId();
  const [search, setSearch] = useState("");
  useKeyboardWedgeScanner({ enabled: true, onScan: setSearch });
  const choices = useMemo(
    () => choosableProducts(products, takenIds, search),
    [products, takenIds, search],
  );
  const { listed, moreText } = shortList(choices, mostListed);

  return (
    <ModalShell id={id} title="Elegir producto" onClose={onClose} wide>
      <div className={styles.content}>
        <SearchInput
          value={search}
          onChange={setSearch}
          placeholder="Nombre, categoria o codigo de barras"
        />
        {listed.length === 0 && <p role="status">Sin productos que coincidan.</p>}
        <ul aria-label="Productos" className={styles.tiles}>
          {listed.map((product) => (
            <li key={product.id}>
              <button type="button" className={styles.tile} onClick={() => onChoose(product.id)}>
                <ProductPicture product={product} />
                <span className={styles.texts}>
                  <strong>{product.name}</strong>
                  <span>
                    {moneyText(product.price)} ·{" "}
                    <span className={classNames(product.currentStock <= 0 && styles.none)}>
                      Stock {product.currentStock}
                    </span>
                  </span>
                </span>
              </button>
            </li>
          ))}
        </ul>
        {moreText && <p>{moreText}</p>}
      </div>
    </ModalShell>
  );
}
