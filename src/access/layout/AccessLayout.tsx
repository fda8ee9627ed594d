import type { ReactNode } from "react";
import { BrandLogo } from "#app/widgets/BrandLogo";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { deviceFingerprint } from "#core/device/deviceInfo";
import { readDeviceState } from "#core/device/deviceState";
import styles from "./AccessLayout.module.css";

/** The page behind everything that comes before signing in. */
export function AccessLayout({ children }: { children: ReactNode }) {
  return (
    <div className={styles.page}>
      <aside className={styles.brand}>
        <BrandLogo size={52} />
        <div className={styles.promise}>
          <p className={styles.slogan}>Tu tienda vende, con o sin internet.</p>
          <p>Cobra, cuadra tu caja y cuida tu stock desde un solo lugar.</p>
        </div>
        <p className={styles.device}>
          {readDeviceState()?.deviceName || "Equipo nuevo"} ·{" "}
          {deviceFingerprint(activeDeviceIdentity().deviceId)}
        </p>
      </aside>
      <main className={styles.main}>
        <div className={styles.column}>{children}</div>
      </main>
    </div>
  );
}

interface AccessHeadingProps {
  title: string;
  children: ReactNode;
}

export function AccessHeading({ title, children }: AccessHeadingProps) {
  return (
    <header className={styles.heading}>
      <h1>{title}</h1>
      <p>{children}</p>
    </header>
  );
}

/** Between the usual way in and another one. */
export function Divider() {
  return <p className={styles.divider}>o</p>;
}
