/*
 * Lists the ingredients of a planned run with what each one loses, what is in stock and whether
 * that is enough. The amounts come ready from planRun; here they are only turned into text and
 * badges, shared by the columns and the phone row.
 */
import { FieldHeading } from "#app/widgets/Field";
import { type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatFixed } from "#core/db/money/numbers";
import type { RunPlan } from "./productionRunRules";
import styles from "./RunIngredients.module.css";

/**
 * Derived from what planRun returns, so a field renamed there fails to compile here.
 */
type PlannedIngredient = RunPlan["ingredients"][number];

interface RunIngredientsProps {
  title: string;
  ingredients: readonly PlannedIngredient[];
  /**
   * Decided by the caller, not worked out from the lines.
   */
  isShort: boolean;
}

/** What the batches take out of stock, and what is missing for them. */
export const RunIngredients = ({ title, ingredients, isShort }: RunIngredientsProps) => (
  <section className={styles.part}>
    <FieldHeading title={title}>
      {isShort && <StatusBadge variant="danger">Insumos insuficientes</StatusBadge>}
    </FieldHeading>
    <RecordList
      label="Insumos de la hornada"
      items={ingredients}
      keyOf={({ id }) => id}
      columns={columns}
      phoneRow={(ingredient) => ({
        title: ingredient.name,
        subtitle: `${takenText(ingredient)} · Stock: ${stockText(ingredient)}`,
        trailing: <StockState {...ingredient} />,
      })}
    />
  </section>
);

/**
 * The minus is only text: `needed` itself is a positive amount.
 */
const takenText = ({ needed, unit }: PlannedIngredient) => `-${formatFixed(needed, 3)} ${unit}`;
const stockText = ({ stock, unit }: PlannedIngredient) => `${formatFixed(stock, 2)} ${unit}`;

/**
 * planRun never lets `missing` fall below zero, so zero means enough. Needing 0.35 with 0.3 in
 * stock gives "Falta 0.05".
 */
const StockState = ({ missing }: Pick<PlannedIngredient, "missing">) =>
  missing > 0 ? (
    <StatusBadge variant="danger">Falta {formatFixed(missing, 2)}</StatusBadge>
  ) : (
    <StatusBadge variant="success">OK</StatusBadge>
  );

const columns: readonly Column<PlannedIngredient>[] = [
  { title: "Materia Prima", cell: ({ name }) => <strong>{name}</strong> },
  { title: "Consumo", isNumeric: true, cell: takenText },
  { title: "Stock Disponible", isNumeric: true, cell: stockText },
  { title: "Estado", cell: (ingredient) => <StockState {...ingredient} /> },
];
