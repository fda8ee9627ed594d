import { classNames } from "./classNames";
import styles from "./FilterChip.module.css";

interface FilterChipProps {
  label: string;
  /** Left out for chips that do something rather than stand for a choice. */
  isActive?: boolean | undefined;
  disabled?: boolean | undefined;
  onClick: () => void;
}

export function FilterChip({ label, isActive, disabled, onClick }: FilterChipProps) {
  return (
    <button
      type="button"
      aria-pressed={isActive}
      disabled={disabled}
      className={classNames(styles.chip, isActive && styles.active)}
      onClick={onClick}
    >
      {label}
    </button>
  );
}
