import { Ellipsis } from "lucide-react";
import { type CSSProperties, type KeyboardEvent, useEffect, useId, useRef, useState } from "react";
import { ActionButton } from "./ActionButton";
import styles from "./ActionMenu.module.css";
import { useBackClose } from "./backClose";
import { classNames } from "./classNames";
import { IconButton } from "./IconButton";
import type { IconComponent } from "./icon";

export interface MenuItem {
  readonly label: string;
  /** A soft line under it. */
  readonly hint?: string | undefined;
  readonly icon?: IconComponent | undefined;
  readonly onSelect: () => void;
  readonly isDanger?: boolean | undefined;
  readonly disabled?: boolean | undefined;
}

interface ActionMenuProps {
  /** What the button is called, as in "Más acciones para B001-000482". */
  label: string;
  icon?: IconComponent | undefined;
  /** The button says its name, as among others that do. */
  showsLabel?: boolean | undefined;
  items: readonly MenuItem[];
}

/** The rarer actions of a record behind one button. */
export function ActionMenu({ label, icon = Ellipsis, showsLabel, items }: ActionMenuProps) {
  const menuId = useId();
  const button = useRef<HTMLButtonElement>(null);
  const menu = useRef<HTMLFieldSetElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [place, setPlace] = useState<CSSProperties>({});
  const close = () => menu.current?.hidePopover();
  useBackClose(isOpen, close);

  useEffect(() => {
    if (!isOpen) return;
    // The button moves away under the menu.
    const hide = () => menu.current?.hidePopover();
    window.addEventListener("scroll", hide, { capture: true });
    return () => window.removeEventListener("scroll", hide, { capture: true });
  }, [isOpen]);

  function keepEscape(event: KeyboardEvent) {
    // The browser closes the menu; a dialog around it must not take the key for itself.
    const isShown = menu.current?.matches(":popover-open"); // the state follows a moment later
    if (isShown && event.key === "Escape") event.stopPropagation();
  }

  const trigger = { ref: button, icon, label, popoverTarget: menuId, onKeyDown: keepEscape };
  return (
    <>
      {showsLabel ? <ActionButton variant="secondary" {...trigger} /> : <IconButton {...trigger} />}
      <fieldset
        aria-label={label}
        ref={menu}
        id={menuId}
        popover="auto"
        className={styles.menu}
        style={place}
        onKeyDown={keepEscape}
        onBeforeToggle={(event) => {
          if (event.newState === "open" && button.current) setPlace(placeBeside(button.current));
        }}
        onToggle={(event) => setIsOpen(event.newState === "open")}
      >
        {items.map(({ label: name, hint, icon: Icon, onSelect, isDanger, disabled }) => (
          <button
            key={name}
            type="button"
            disabled={disabled}
            className={classNames(styles.item, isDanger && styles.danger)}
            onClick={() => {
              close();
              onSelect();
            }}
          >
            {Icon && <Icon size={18} />}
            <span>
              {name}
              {hint && <span className={styles.hint}>{hint}</span>}
            </span>
          </button>
        ))}
      </fieldset>
    </>
  );
}

/** Towards the middle of the window, where there is room. */
function placeBeside(button: HTMLElement): CSSProperties {
  const { top, bottom, left, right } = button.getBoundingClientRect();
  const { innerWidth, innerHeight } = window;
  return {
    ...(bottom < innerHeight / 2 ? { top: bottom + 4 } : { bottom: innerHeight - top + 4 }),
    ...(left < innerWidth / 2 ? { left } : { right: innerWidth - right }),
  };
}
