import { ActionButton } from "#app/widgets/ActionButton";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { ProductPicture } from "../catalogScreen/ProductPicture";
import { fateCountText, type RowFate } from "./importPreviewRules";
import styles from "./ProductImportDialog.module.css";
import { type CatalogType, countByCategory, seedCatalogs } from "./seedCatalogRules";
import type { useSeedCatalog } from "./useSeedCatalog";

interface CatalogImportProps {
  type: CatalogType;
  onChooseType: (type: CatalogType) => void;
  seed: ReturnType<typeof useSeedCatalog>;
  /** Of its products. */
  fates: readonly RowFate[];
}

const types = Object.keys(seedCatalogs) as CatalogType[];

/** The lists that are ready, one for each line of business. */
export function CatalogImport({ type, onChooseType, seed, fates }: CatalogImportProps) {
  const { products, isLoading, error, retry } = seed;
  return (
    <>
      <ChoiceField
        label="Seleccione el Giro Comercial del Negocio"
        options={types.map((value) => ({
          value,
          label: seedCatalogs[value].label,
          detail: seedCatalogs[value].description,
        }))}
        value={type}
        onChange={onChooseType}
        layout="columns"
      />
      <Notice>
        <strong>Existencias iniciales en Cero (0):</strong> Los productos predeterminados se
        insertan con stock 0 para permitir un control de inventario transparente. Puedes abastecer
        el stock posteriormente mediante Recepcion de Facturas / Guias o Toma de Inventario Fisico.
      </Notice>
      {isLoading && <Loading label="Bajando el catalogo base..." />}
      {error && (
        <Notice
          variant="danger"
          action={<ActionButton label="Reintentar" variant="secondary" size="sm" onClick={retry} />}
        >
          {error}
        </Notice>
      )}
      {!isLoading && !error && products.length === 0 && (
        <p>Este giro aun no tiene productos en el catalogo base. Proximamente.</p>
      )}
      {products.length > 0 && (
        <SeedSummary
          products={products}
          fates={fates}
          isFromCloud={seedCatalogs[type].pack !== null}
        />
      )}
    </>
  );
}

const shownProducts = 40;

interface SeedSummaryProps {
  products: readonly Product[];
  fates: readonly RowFate[];
  isFromCloud: boolean;
}

function SeedSummary({ products, fates, isFromCloud }: SeedSummaryProps) {
  const categories = countByCategory(products);
  const pictureCount = products.filter(({ imageUrl }) => imageUrl).length;
  return (
    <section className={styles.preview}>
      <header className={styles.previewHeader}>
        <h3>Resumen ({fateCountText(fates) ?? `${products.length} productos listos`})</h3>
        <span className={styles.detail}>
          {categories.length} categorias{isFromCloud && ` · ${pictureCount} con imagen`}
        </span>
      </header>
      <ul className={styles.categories} aria-label="Categorias">
        {categories.map(([category, count]) => (
          <li key={category}>
            {category} ({count})
          </li>
        ))}
      </ul>
      <ul className={styles.products} aria-label="Productos">
        {products.slice(0, shownProducts).map((product) => (
          <li key={product.id}>
            {product.imageUrl && <ProductPicture product={product} />}
            <span className={styles.name}>{product.name}</span>
            <strong>{moneyText(product.price)}</strong>
          </li>
        ))}
      </ul>
      {products.length > shownProducts && (
        <p className={styles.detail}>
          ...y {products.length - shownProducts} productos adicionales mas.
        </p>
      )}
    </section>
  );
}
