import type { ReactNode } from "react";
import { classNames } from "./classNames";
import styles from "./Keypad.module.css";

interface KeypadProps {
  label: string;
  /** What lies under it: the keys set themselves off from it. */
  surface: "paper" | "ground";
  /** Keys in a row; 4 when it is missing. */
  columns?: 3 | 4 | undefined;
  /** Rows of `KeypadKey`s. Fills the height it is given. */
  children: ReactNode;
}

export function Keypad({ label, surface, columns = 4, children }: KeypadProps) {
  const look = [styles.keypad, styles[surface], columns === 3 && styles.three];
  return (
    <fieldset aria-label={label} className={classNames(...look)}>
      {children}
    </fieldset>
  );
}

interface KeypadKeyProps {
  /** What the key does, where its face doesn't say it. */
  label?: string | undefined;
  /** Shown when the mouse rests on it; the label when it is missing. */
  title?: string | undefined;
  onPress: () => void;
  /** Function keys are quieter than digits. */
  isFunction?: boolean | undefined;
  /** The chosen one of several function keys; leave out for keys that are never chosen. */
  isActive?: boolean | undefined;
  disabled?: boolean | undefined;
  children: ReactNode;
}

export function KeypadKey(props: KeypadKeyProps) {
  const { label, title = label, onPress, isFunction, isActive, disabled, children } = props;
  return (
    <button
      type="button"
      aria-label={label}
      title={title}
      aria-pressed={isActive}
      disabled={disabled}
      className={classNames(styles.key, isFunction && styles.function, isActive && styles.active)}
      onClick={onPress}
      // Never takes the focus: the Enter that ends a scan would press the key again.
      onMouseDown={(event) => event.preventDefault()}
    >
      {children}
    </button>
  );
}
