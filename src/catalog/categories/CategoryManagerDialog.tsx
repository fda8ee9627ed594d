import { Tags } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { isSameName } from "../nameRules";
import styles from "./CategoryManagerDialog.module.css";
import { type CategoryUsage, validateCategoryRename } from "./categoryUsageRules";

interface CategoryManagerDialogProps {
  usage: readonly CategoryUsage[];
  onClose: () => void;
  /** Answers how many products moved. */
  onMove: (from: string, to: string) => Promise<number>;
  onHide: (category: string) => void;
  /** Called once the products have moved. */
  onRenamed: (from: string, to: string) => void;
}

type Move = (from: string, to: string, word: "Renombrada" | "Eliminada") => Promise<void>;

/** Renames categories, joins them, and hides suggestions that nobody uses. */
export function CategoryManagerDialog(props: CategoryManagerDialogProps) {
  const { usage, onClose, onMove, onHide, onRenamed } = props;
  const id = useId();
  const [result, setResult] = useState<string | null>(null);
  const move = useAction(async (...[from, to, word]: Parameters<Move>) => {
    setResult(null);
    const count = await onMove(from, to).catch((cause) => {
      console.error("[categorias]", cause);
      throw new Error("No se pudo guardar el cambio. Intenta de nuevo.", { cause });
    });
    onRenamed(from, to);
    setResult(`${word}: ${productsText(count)} ahora en "${to.trim()}".`);
  });

  return (
    <ModalShell id={id} title="Categorias" icon={Tags} onClose={onClose} isBusy={move.isRunning}>
      <div className={styles.content}>
        {result && <Notice variant="success">{result}</Notice>}
        {move.error && <Notice variant="danger">{move.error}</Notice>}
        <ul>
          {usage.map((category) => (
            <li key={category.name} className={styles.row}>
              <CategoryRow
                category={category}
                usage={usage}
                isBusy={move.isRunning}
                onMove={move.run}
                onHide={onHide}
              />
            </li>
          ))}
        </ul>
      </div>
    </ModalShell>
  );
}

const productsText = (count: number): string => (count === 1 ? "1 producto" : `${count} productos`);

interface CategoryRowProps {
  category: CategoryUsage;
  usage: readonly CategoryUsage[];
  isBusy: boolean;
  onMove: Move;
  onHide: (category: string) => void;
}

function CategoryRow(props: CategoryRowProps) {
  const { category, usage, isBusy, onHide } = props;
  const { name, productCount } = category;
  const [mode, setMode] = useState<"VIEW" | "RENAME" | "DELETE">("VIEW");
  const others = usage.filter((other) => !isSameName(other.name, name)).map((other) => other.name);
  const close = () => setMode("VIEW");

  if (mode === "RENAME") return <RenameForm {...props} onClose={close} />;
  if (mode === "DELETE") return <DeleteForm {...props} others={others} onClose={close} />;
  return (
    <>
      <div className={styles.name}>
        <strong>{name}</strong>
        <p>{productCount > 0 ? productsText(productCount) : "Sugerida, sin productos"}</p>
      </div>
      {productCount > 0 ? (
        <>
          <ActionButton
            label="Renombrar"
            aria-label={`Renombrar ${name}`}
            size="sm"
            variant="secondary"
            onClick={() => setMode("RENAME")}
            isBusy={isBusy}
          />
          <ActionButton
            label="Eliminar"
            aria-label={`Eliminar ${name}`}
            size="sm"
            variant="secondary"
            onClick={() => setMode("DELETE")}
            disabled={others.length === 0}
            isBusy={isBusy}
          />
        </>
      ) : (
        <ActionButton
          label="Quitar"
          aria-label={`Quitar ${name}`}
          size="sm"
          variant="secondary"
          onClick={() => onHide(name)}
          isBusy={isBusy}
        />
      )}
    </>
  );
}

function RenameForm(props: CategoryRowProps & { onClose: () => void }) {
  const { category, usage, isBusy, onMove, onClose } = props;
  const [newName, setNewName] = useState(category.name);
  const problem = validateCategoryRename(category.name, newName, usage);
  const isUntouched = newName.trim() === category.name;

  async function rename(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    if (problem || isBusy) return;
    await onMove(category.name, newName, "Renombrada");
    onClose();
  }

  return (
    <form className={styles.form} onSubmit={rename} noValidate>
      <TextField
        label={`Nuevo nombre para ${category.name}`}
        value={newName}
        onChange={setNewName}
        error={isUntouched ? undefined : problem}
        autoFocus
      />
      <div className={styles.actions}>
        <ActionButton label="Cancelar" size="sm" variant="secondary" onClick={onClose} />
        <SubmitButton
          label="Guardar nombre"
          size="sm"
          disabled={problem !== undefined}
          isBusy={isBusy}
        />
      </div>
    </form>
  );
}

interface DeleteFormProps extends CategoryRowProps {
  others: readonly string[];
  onClose: () => void;
}

function DeleteForm({ category, others, isBusy, onMove, onClose }: DeleteFormProps) {
  const [chosen, setChosen] = useState("");
  const target = others.includes(chosen) ? chosen : others[0]; // a chosen one may have gone meanwhile

  async function empty() {
    if (!target) return;
    await onMove(category.name, target, "Eliminada");
    onClose();
  }

  return (
    <div className={styles.form}>
      <p>
        <strong>{category.name}</strong> tiene {productsText(category.productCount)}. Elige a que
        categoria pasan antes de eliminarla.
      </p>
      <SelectField
        label="Mover productos a"
        isLabelHidden
        options={others.map((name) => ({ value: name, label: name }))}
        value={target ?? ""}
        onChange={setChosen}
      />
      <div className={styles.actions}>
        <ActionButton label="Cancelar" size="sm" variant="secondary" onClick={onClose} />
        <ActionButton
          label="Mover y eliminar"
          size="sm"
          variant="danger"
          onClick={empty}
          disabled={!target}
          isBusy={isBusy}
        />
      </div>
    </div>
  );
}
