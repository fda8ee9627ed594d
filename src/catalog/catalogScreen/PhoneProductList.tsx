import { PackageSearch } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import { FilterChip } from "#app/widgets/FilterChip";
import { useFormFactor } from "#app/widgets/formFactor";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneRecordList } from "#app/widgets/RecordList";
import { moneyText } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { allCategories } from "../catalogListRules";
import styles from "./PhoneProductList.module.css";
import { phoneStockText, phoneStockTone, unitBehind } from "./stockTextRules";

export interface PhoneKpiTile {
  readonly label: string;
  readonly value: string | number;
  readonly tone?: "neutral" | "warning" | "danger" | undefined;
  /** Makes it a button, which is pressed while `isActive`. */
  readonly onPress?: (() => void) | undefined;
  readonly isActive?: boolean | undefined;
}

/** Figures, two side by side. They give their place to what a search finds while somebody types. */
export const PhoneKpiTiles = ({ items }: { items: readonly PhoneKpiTile[] }) => (
  <ul className={styles.tiles} hidden={useFormFactor().isKeyboardUp}>
    {items.map(({ label, value, tone = "neutral", onPress, isActive }) => {
      const content = (
        <>
          <span className={styles.label}>{label}</span>
          <span className={classNames(styles.value, styles[tone])}>{value}</span>
        </>
      );
      return (
        <li key={label}>
          {onPress ? (
            <button type="button" aria-pressed={isActive} className={styles.tile} onClick={onPress}>
              {content}
            </button>
          ) : (
            <div className={styles.tile}>{content}</div>
          )}
        </li>
      );
    })}
  </ul>
);

interface PhoneCategoryChipsProps {
  /** With the choice of all of them first. */
  categories: readonly string[];
  selected: string;
  onSelect: (category: string) => void;
}

/** One row that the finger moves. */
export function PhoneCategoryChips({ categories, selected, onSelect }: PhoneCategoryChipsProps) {
  if (categories.length < 2) return null;
  return (
    <fieldset aria-label="Categorías" className={styles.chips}>
      {categories.map((category) => (
        <FilterChip
          key={category}
          label={category === allCategories ? "Todas" : category}
          isActive={category === selected}
          onClick={() => onSelect(category)}
        />
      ))}
    </fieldset>
  );
}

interface PhoneProductRowsProps {
  products: readonly Product[];
  /** Whether the store has any at all, whatever was looked for. */
  hasAny: boolean;
  listKey: string;
  /** Missing where products can't be opened. */
  onOpen?: ((product: Product) => void) | undefined;
  onResetFilters: () => void;
}

export function PhoneProductRows(props: PhoneProductRowsProps) {
  const { products, hasAny, listKey, onOpen, onResetFilters } = props;
  if (!hasAny) {
    return (
      <PhoneEmptyState
        icon={<PackageSearch size={24} />}
        title="Todavía no hay productos"
        message="El primero que registres aparecerá aquí."
      />
    );
  }
  if (products.length === 0) {
    return (
      <PhoneEmptyState
        icon={<PackageSearch size={24} />}
        title="Sin productos"
        message="No hay productos con esta búsqueda o filtro."
        actionLabel="Quitar filtros"
        onAction={onResetFilters}
      />
    );
  }
  return (
    <PhoneRecordList
      label="Productos"
      items={products}
      keyOf={({ id }) => id}
      listKey={listKey}
      onOpen={onOpen}
      phoneRow={(product) => ({
        title: product.name,
        subtitle: [product.category, moneyText(product.price) + unitBehind(product.unit, " /")]
          .filter(Boolean)
          .join(" · "),
        trailing: (
          <span className={classNames(styles[phoneStockTone(product)])}>
            <span className="visually-hidden">Stock </span>
            {phoneStockText(product)}
          </span>
        ),
      })}
    />
  );
}
