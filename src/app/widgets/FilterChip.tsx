import { classNames } from "./classNames";
import styles from "./FilterChip.module.css";

interface FilterChipProps {
  label: string;
  isActive: boolean;
  onClick: () => void;
}

export function FilterChip({ label, isActive, onClick }: FilterChipProps) {
  return (
    <button
      type="button"
      aria-pressed={isActive}
      className={classNames(styles.chip, isActive && styles.active)}
      onClick={onClick}
    >
      {label}
    </button>
  );
}
