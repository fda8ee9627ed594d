import { type KeyboardEvent, type ReactNode, useRef } from "react";
import { tabStops } from "#app/widgets/focusTrap";
import { useLongList } from "#app/widgets/useLongList";
import styles from "./DropDown.module.css";

interface DropDownProps {
  /** The field or button that the list belongs to. */
  children: ReactNode;
  /** Lies over what comes below; nothing while it is closed. */
  list: ReactNode;
  /** The focus went elsewhere, or Escape was pressed. */
  onClose?: (() => void) | undefined;
}

/** A field with a list below it. The arrow keys lead from one to the other. */
export function DropDown({ children, list, onClose }: DropDownProps) {
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);

  function handleKey(event: KeyboardEvent<HTMLElement>) {
    if (event.key === "Escape") onClose?.();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step || !list) return;
    event.preventDefault();
    const stops = tabStops(event.currentTarget);
    const focused = stops.indexOf(document.activeElement as HTMLElement);
    stops[focused + step]?.focus();
  }

  return (
    <fieldset
      data-drops-down
      className={styles.holder}
      onKeyDown={handleKey}
      onFocus={() => clearTimeout(closing.current)}
      onBlur={() => {
        closing.current = setTimeout(() => onClose?.(), 150); // a click in the list lands first
      }}
    >
      {children}
      {list && (
        <div tabIndex={-1} className={styles.panel}>
          {list}
        </div>
      )}
    </fieldset>
  );
}

interface PickListProps<Item> {
  label: string;
  items: readonly Item[];
  /** What was looked for: another search starts at the top again. */
  listKey: string;
  keyOf: (item: Item) => string;
  title: (item: Item) => ReactNode;
  detail?: ((item: Item) => ReactNode) | undefined;
  onPick: (item: Item) => void;
}

/** What there is to choose from, however much. */
export function PickList<Item>(props: PickListProps<Item>) {
  const { label, items, listKey, keyOf, title, detail, onPick } = props;
  const { visibleItems, end } = useLongList(items, listKey);
  return (
    <ul aria-label={label}>
      {visibleItems.map((item) => (
        <li key={keyOf(item)}>
          <button type="button" className={styles.item} onClick={() => onPick(item)}>
            <span className={styles.title}>{title(item)}</span>
            <span className={styles.detail}>{detail?.(item)}</span>
          </button>
        </li>
      ))}
      {end}
    </ul>
  );
}
