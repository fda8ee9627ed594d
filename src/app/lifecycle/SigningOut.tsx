import { Overlay } from "#app/widgets/Overlay";
import styles from "./SigningOut.module.css";

/** Covers the application while a manager's last changes are sent: what somebody began now would be lost. */
export const SigningOut = () => (
  <Overlay label="Cerrando sesión" onClose={() => {}} className={styles.overlay}>
    <p role="status" className={styles.card}>
      Cerrando sesión...
    </p>
  </Overlay>
);
