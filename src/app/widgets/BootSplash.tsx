import { useEffect, useState } from "react";
import { hideNativeSplash } from "#app/host/nativeHost";
import styles from "./BootSplash.module.css";
import { BrandLogo } from "./BrandLogo";

const noticeAfterMs = 2000;

/** Covers the screen until it is known what to show. */
export function BootSplash() {
  const [takesLong, setTakesLong] = useState(false);

  useEffect(() => {
    hideNativeSplash();
    const timer = setTimeout(() => setTakesLong(true), noticeAfterMs);
    return () => clearTimeout(timer);
  }, []);

  return (
    <div className={styles.splash}>
      <BrandLogo size={96} />
      <p role="status" className={styles.notice}>
        {takesLong && "Verificando el equipo"}
      </p>
    </div>
  );
}
