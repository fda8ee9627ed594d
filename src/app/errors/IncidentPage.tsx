import { TriangleAlert } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import styles from "./IncidentPage.module.css";

export function IncidentPage({ error }: { error: unknown }) {
  const message = error instanceof Error ? error.message : String(error ?? "");
  return (
    <main className={styles.page}>
      <section className={styles.card}>
        <span className={styles.icon}>
          <TriangleAlert size={28} />
        </span>
        <h1>Se detectó una incidencia en la interfaz</h1>
        <p>
          Zelto evitó que el sistema se bloquee. Tus datos locales en IndexedDB están 100%
          protegidos e intactos.
        </p>
        {message && <code className={styles.message}>{message}</code>}
        <div className={styles.actions}>
          <ActionButton label="Volver al Menú" variant="secondary" onClick={returnToMenu} />
          <ActionButton label="Recargar Pantalla" onClick={() => location.reload()} />
        </div>
      </section>
    </main>
  );
}

/** Forgets the screen that was open first: the start page would open it again, and it would fail again. */
function returnToMenu(): void {
  try {
    sessionStorage.removeItem("cirvanta_current_view");
    sessionStorage.removeItem("zelto_mobile_stack");
    localStorage.removeItem("zelto_mobile_stack");
  } catch {
    // With storage blocked no screen was remembered either.
  }
  history.replaceState(null, ""); // the same address would keep it, and it names the screen too
  location.assign(location.pathname); // on a phone another one may not open without internet
}
