import styles from "./impactTone.module.css";

/** The colour of a difference or of what it costs. */
export function impactTone(value: number): string | undefined {
  if (value === 0) return styles.none;
  return value < 0 ? styles.short : styles.over;
}
