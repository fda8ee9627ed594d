import { Plus, Trash2 } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { MoneyField, NumberField, TextField } from "#app/widgets/TextField";
import { generateUuid } from "#core/uuid";
import styles from "./DishSizesEditor.module.css";
import { dishMaxSizes, type SizeRow } from "./dishFormRules";

interface DishSizesEditorProps {
  rows: readonly SizeRow[];
  onChange: (rows: readonly SizeRow[]) => void;
}

/** The sizes of a dish, each with its price. */
export function DishSizesEditor({ rows, onChange }: DishSizesEditorProps) {
  const change = (id: string, changes: Partial<SizeRow>) =>
    onChange(rows.map((row) => (row.id === id ? { ...row, ...changes } : row)));
  const add = () => onChange([...rows, { id: generateUuid(), name: "", units: "", price: "" }]);

  return (
    <fieldset className={styles.sizes}>
      <legend>Tamaños</legend>
      <p>
        Por ejemplo: x6, x12 y x20, o Personal y Familiar. Al pedir se elige uno y se cobra su
        precio.
      </p>
      {rows.map(({ id, name, units, price }, index) => {
        const place = index + 1;
        return (
          <div key={id} className={styles.row}>
            <TextField
              label={`Nombre del tamaño ${place}`}
              isLabelHidden
              maxLength={40}
              placeholder="Mediana"
              value={name}
              onChange={(typed) => change(id, { name: typed })}
            />
            <NumberField
              label={`Unidades del tamaño ${place}`}
              isLabelHidden
              inputMode="numeric"
              placeholder="Unid."
              value={units}
              onChange={(typed) => change(id, { units: typed })}
            />
            <MoneyField
              label={`Precio del tamaño ${place}`}
              isLabelHidden
              placeholder="0.00"
              value={price}
              onChange={(typed) => change(id, { price: typed })}
            />
            <IconButton
              icon={Trash2}
              label={`Quitar el tamaño ${place}`}
              onClick={() => onChange(rows.filter((row) => row.id !== id))}
            />
          </div>
        );
      })}
      {rows.length < dishMaxSizes && (
        <ActionButton
          label="Agregar tamaño"
          icon={Plus}
          variant="secondary"
          size="sm"
          onClick={add}
        />
      )}
    </fieldset>
  );
}
