import { PackagePlus } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import styles from "./LineForm.module.css";

interface NothingFoundProps {
  message: string;
  onCreate: () => void;
  /** Only for what looks like a code: it may be on a box of something that the store has. */
  onNewPackaging?: (() => void) | undefined;
}

/** Where the list of a search would be: what to do with something that the store doesn't know. */
export const NothingFound = ({ message, onCreate, onNewPackaging }: NothingFoundProps) => (
  <div className={styles.nothing}>
    {onNewPackaging && (
      <ActionButton
        label="Agregar como empaque de un producto existente"
        icon={PackagePlus}
        variant="secondary"
        onClick={onNewPackaging}
      />
    )}
    <p>
      {message}{" "}
      <button type="button" className={styles.link} onClick={onCreate}>
        Deseas crearlo?
      </button>
    </p>
  </div>
);
