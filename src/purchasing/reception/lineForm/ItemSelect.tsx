/*
 * Shows a labelled button with the name of the selected item and opens a pick list of the items on
 * a press. Whether the list is open is the only state held here. The selection belongs to the
 * caller, which gets a picked item through onSelect and hands it back as selected.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { Field } from "#app/widgets/Field";
import { DropDown, PickList } from "../DropDown";
import styles from "./ItemSelect.module.css";

/**
 * The least that an item needs here: id is the key of its row and name its text, so that products
 * and raw materials both fit.
 */
interface NamedItem {
  readonly id: string;
  readonly name: string;
}

interface ItemSelectProps<Item extends NamedItem> {
  label: string;
  items: readonly Item[];
  selected: Item | undefined;
  onSelect: (item: Item) => void;
}

/** A select for thousands of items: the browser's own would hold each of them from the start. */
export function ItemSelect<Item extends NamedItem>(props: ItemSelectProps<Item>) {
  const { label, items, selected, onSelect } = props;
  const [isOpen, setIsOpen] = useState(false);

  // Nothing is compared with the current selection, so picking the selected item again calls
  // onSelect once more.
  function choose(item: Item) {
    setIsOpen(false);
    onSelect(item);
  }

  return (
    <DropDown
      onClose={() => setIsOpen(false)}
      list={
        isOpen && (
          <PickList
            label={label}
            items={items}
            listKey=""
            keyOf={({ id }) => id}
            title={({ name }) => name}
            onPick={choose}
          />
        )
      }
    >
      <Field label={label}>
        {(wiring) => (
          <button
            {...wiring}
            type="button"
            aria-expanded={isOpen}
            className={styles.button}
            onClick={() => setIsOpen(!isOpen)}
          >
            <span className={styles.name}>{selected?.name ?? "Elige de la lista"}</span>
            <ChevronDown size={16} />
          </button>
        )}
      </Field>
    </DropDown>
  );
}
