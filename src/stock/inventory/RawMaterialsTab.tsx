/*
 * Lists the raw materials as cards under a search box and a category strip, with a warning on top
 * about those that have run critically low. Search and category narrow the cards only; the warning
 * is worked out from the whole list. Editing and purchasing are left to the caller through
 * callbacks, while counting opens a dialog kept here. A callback left undefined removes its
 * button.
 */
import { PackageCheck, Plus, Wheat } from "lucide-react";
import { useDeferredValue, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { CategoryStrip } from "#app/widgets/CategoryStrip";
import { EmptyState } from "#app/widgets/EmptyState";
import { Notice } from "#app/widgets/Notice";
import { SearchInput } from "#app/widgets/SearchInput";
import { useLongList } from "#app/widgets/useLongList";
import { allCategories, catalogCategories, filterRawMaterials } from "#catalog/catalogListRules";
import { roundTo } from "#core/db/money/numbers";
import type { RawMaterial } from "#core/db/records/product";
import { CountMaterialDialog } from "./CountMaterialDialog";
import styles from "./Inventory.module.css";
import cardStyles from "./InventoryCard.module.css";
import { RawMaterialCard } from "./RawMaterialCard";
import { isCritical } from "./rawMaterialStockRules";

interface RawMaterialsTabProps {
  materials: readonly RawMaterial[];
  /** For administrators; null begins a new one. */
  onEdit?: ((material: RawMaterial | null) => void) | undefined;
  /** For whoever may receive goods. */
  onPurchase?: (() => void) | undefined;
  /** For whoever may count: resolves once `materials` holds what was found. */
  onCounted?: (() => Promise<void>) | undefined;
}

/** What a bakery bakes with, and what of it is about to run out. */
export function RawMaterialsTab(props: RawMaterialsTabProps) {
  // The purchase button in the warning needs both `onEdit` and `onPurchase`: someone who may
  // receive goods but not edit materials sees the warning without it.
  const { materials, onEdit, onPurchase, onCounted } = props;
  // The material being counted, as it was when its button was pressed; a later change of
  // `materials` does not replace it. Null closes the dialog.
  const [counted, setCounted] = useState<RawMaterial | null>(null);
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState(allCategories);
  // Lets the box show each keystroke at once while the filtering of a long list may lag behind.
  // Filter with this value and not with `search`, or typing waits for the cards.
  const appliedSearch = useDeferredValue(search);
  const found = filterRawMaterials(materials, appliedSearch, category);
  // The text names the current filter and so changes with the category or the applied search. It
  // uses the deferred search, to stay in step with `found`; `search` would change one render too
  // early.
  const { visibleItems, end } = useLongList(found, `${category} ${appliedSearch}`);
  // Taken from `materials` and not from `found`, so that a search for flour cannot hide that the
  // yeast has run out.
  const critical = materials.filter(isCritical);

  return (
    <>
      {critical.length > 0 && (
        <Notice
          variant="warning"
          action={
            onEdit &&
            onPurchase && (
              <ActionButton
                label="Ingresar Compra"
                icon={PackageCheck}
                variant="secondary"
                onClick={onPurchase}
              />
            )
          }
        >
          <p>Atencion: {critical.length} insumo(s) en Stock Critico</p>
          <p className={styles.noticeDetail}>
            Insumos bajo el umbral minimo sugerido para la produccion del taller:{" "}
            {critical
              .map(
                ({ name, currentStock, unitOfMeasure }) =>
                  `${name} (${roundTo(currentStock, 3)} ${unitOfMeasure})`,
              )
              .join(", ")}
          </p>
        </Notice>
      )}
      <div className={styles.tools}>
        <SearchInput
          value={search}
          onChange={setSearch}
          placeholder="Buscar por insumo (ej: Harina, Levadura, Mantequilla)..."
          className={styles.search}
        />
        {onEdit && <ActionButton label="Nuevo Insumo" icon={Plus} onClick={() => onEdit(null)} />}
      </div>
      <CategoryStrip
        categories={catalogCategories(materials)}
        selectedCategory={category}
        onSelectCategory={setCategory}
      />
      {found.length > 0 ? (
        <ul aria-label="Materias Primas" className={cardStyles.cards}>
          {visibleItems.map((material) => (
            <RawMaterialCard
              key={material.id}
              material={material}
              onEdit={onEdit}
              onCount={onCounted && setCounted}
            />
          ))}
          {end}
        </ul>
      ) : (
        <EmptyState
          icon={Wheat}
          title="No se encontraron insumos"
          description="Intenta con otro termino de busqueda o cambia de categoria."
        />
      )}
      {counted && onCounted && (
        <CountMaterialDialog
          material={counted}
          onCounted={onCounted}
          onClose={() => setCounted(null)}
        />
      )}
    </>
  );
}
