import styles from "./ProgressBar.module.css";

interface ProgressBarProps {
  /** What is under way. */
  label: string;
  percent: number;
}

export function ProgressBar({ label, percent }: ProgressBarProps) {
  return <progress aria-label={label} value={percent} max={100} className={styles.bar} />;
}
