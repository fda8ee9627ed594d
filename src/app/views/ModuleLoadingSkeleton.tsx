import { LoaderCircle } from "lucide-react";
import styles from "./ModuleLoadingSkeleton.module.css";

/** Holds the place of a screen until it is here. */
export function ModuleLoadingSkeleton() {
  return (
    <div role="status" aria-label="Cargando modulo" className={styles.skeleton}>
      <div className={styles.top}>
        <span className={styles.title} />
        <span className={styles.button} />
        <span className={styles.button} />
      </div>
      <div className={styles.tiles}>
        <span />
        <span />
        <span />
        <span />
      </div>
      <div className={styles.panel}>
        <LoaderCircle size={28} />
      </div>
    </div>
  );
}
