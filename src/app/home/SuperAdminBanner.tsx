import { Lock } from "lucide-react";
import { useSession } from "#app/session";
import type { ViewContext } from "../views/viewContext";
import styles from "./SuperAdminBanner.module.css";

/** Reminds the platform's owner in whose business he stands. */
export function SuperAdminBanner({ context }: { context: ViewContext }) {
  const { user, store, isReadOnly } = useSession();
  if (user.role !== "SUPERADMIN") return null;
  return (
    <aside className={styles.banner}>
      <p>
        {isReadOnly
          ? "Modo Soporte Tecnico (Solo Lectura): Viendo como "
          : "Laboratorio SuperAdmin (Acceso Total): Viendo como "}
        <strong>{store?.tradeName || "el negocio"}</strong>
      </p>
      {isReadOnly && (
        <span className={styles.lock}>
          <Lock size={14} /> Ventas y modificaciones bloqueadas para proteger al cliente
        </span>
      )}
      <button
        type="button"
        className={styles.back}
        onClick={() => context.onNavigate("SUPERADMIN")}
      >
        « Volver a mi Panel SuperAdmin
      </button>
    </aside>
  );
}
