import styles from "./Loading.module.css";

/** Shows itself only after a moment: local data is usually there before. */
export function Loading({ label = "Cargando..." }: { label?: string | undefined }) {
  return (
    <div role="status" className={styles.loading}>
      <span className={styles.wheel} />
      {label}
    </div>
  );
}
