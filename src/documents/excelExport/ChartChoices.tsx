/*
 * Shows a checkbox and a kind selector for each chart on offer. It holds no state: the parent owns
 * the chosen map and gets a new one through onChange at each change.
 */
import { CheckboxField } from "#app/widgets/CheckboxField";
import { SelectField } from "#app/widgets/SelectField";
import type { ChartKind } from "../workbook/chartRules";
import styles from "./ChartChoices.module.css";
import type { ChartOption } from "./exportDefinitionRules";

const kindLabels: Readonly<Record<ChartKind, string>> = {
  bar: "Barras",
  pie: "Pastel",
  doughnut: "Anillo",
  line: "Líneas",
};

interface ChartChoicesProps {
  options: readonly Pick<ChartOption<never>, "id" | "label" | "kinds">[];
  /** The kind of each chosen chart, by its id. */
  chosen: ReadonlyMap<string, ChartKind>;
  onChange: (chosen: ReadonlyMap<string, ChartKind>) => void;
}

export function ChartChoices({ options, chosen, onChange }: ChartChoicesProps) {
  // An id in the map means the chart is chosen, so null removes the entry instead of storing it.
  function choose(id: string, kind: ChartKind | null) {
    // Changes a copy, so the parent's map stays intact and React sees a new reference.
    const changed = new Map(chosen);
    if (kind) changed.set(id, kind);
    else changed.delete(id);
    onChange(changed);
  }

  // An unchosen chart shows its first kind, disabled. Unticking forgets the kind, so ticking again
  // starts from the first one.
  return (
    <ul className={styles.charts}>
      {options.map(({ id, label, kinds }) => (
        <li key={id} className={styles.chart}>
          <CheckboxField
            label={label}
            checked={chosen.has(id)}
            onChange={(isChosen) => choose(id, isChosen ? kinds[0] : null)}
          />
          <SelectField
            label={`Tipo de gráfico: ${label}`}
            isLabelHidden
            options={kinds.map((kind) => ({ value: kind, label: kindLabels[kind] }))}
            value={chosen.get(id) ?? kinds[0]}
            onChange={(kind) => choose(id, kind)}
            disabled={!chosen.has(id)}
          />
        </li>
      ))}
    </ul>
  );
}
