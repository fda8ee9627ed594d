/*
 * Draws one chip per category and reports the whole new selection on each tap. It keeps no state:
 * the parent holds the selection and passes it back.
 */
import { FilterChip } from "#app/widgets/FilterChip";
import { includesCategory, normalizeCategory } from "#catalog/categories/categoryRules";
import styles from "./CategoryToggles.module.css";

interface CategoryTogglesProps {
  legend: string;
  /** All that can be chosen. */
  categories: readonly string[];
  selected: readonly string[];
  onChange: (selected: string[]) => void;
  emptyText?: string | undefined;
}

/** Categories to switch on and off. Spellings of one category are one. */
export function CategoryToggles(props: CategoryTogglesProps) {
  const { legend, categories, selected, onChange } = props;
  const { emptyText = "Aún no hay categorías de productos" } = props;
  return (
    <fieldset className={styles.toggles}>
      <legend>{legend}</legend>
      {categories.length === 0 && <p>{emptyText}</p>}
      {categories.map((category) => (
        <FilterChip
          key={category}
          label={category}
          isActive={includesCategory(selected, category)}
          onClick={() => onChange(toggleCategory(selected, category))}
        />
      ))}
    </fieldset>
  );
}

/**
 * Returns a new array and leaves the given one alone. Switching off compares normalized names, so
 * if the selection holds two spellings of one category, a single tap removes both. Switching on
 * appends the category as it is spelled in the offered list.
 */
function toggleCategory(selected: readonly string[], category: string): string[] {
  const key = normalizeCategory(category);
  return includesCategory(selected, category)
    ? selected.filter((name) => normalizeCategory(name) !== key)
    : [...selected, category];
}
