import { Lock } from "lucide-react";
import type { ViewContext } from "../views/viewContext";
import styles from "./SuperAdminBanner.module.css";

/** Reminds the platform's owner in whose business he stands. */
export function SuperAdminBanner({ context }: { context: ViewContext }) {
  const { currentUser, currentTenant, isSupportReadOnly, onNavigate } = context;
  if (currentUser.role !== "SUPERADMIN") return null;
  return (
    <aside className={styles.banner}>
      <p>
        {isSupportReadOnly
          ? "Modo Soporte Tecnico (Solo Lectura): Viendo como "
          : "Laboratorio SuperAdmin (Acceso Total): Viendo como "}
        <strong>{currentTenant?.tradeName || "el negocio"}</strong>
      </p>
      {isSupportReadOnly && (
        <span className={styles.lock}>
          <Lock size={14} /> Ventas y modificaciones bloqueadas para proteger al cliente
        </span>
      )}
      <button type="button" className={styles.back} onClick={() => onNavigate("SUPERADMIN")}>
        « Volver a mi Panel SuperAdmin
      </button>
    </aside>
  );
}
