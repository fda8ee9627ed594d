import type { CSSProperties } from "react";
import styles from "./BrandLogo.module.css";
import { classNames } from "./classNames";

const sizes = { xs: 32, sm: 32, md: 44, lg: 64, xl: 80 };

interface BrandLogoProps {
  /** One of the named sizes or a number of pixels. */
  size?: keyof typeof sizes | number | undefined;
  className?: string | undefined;
  showText?: boolean | undefined;
  brandName?: string | undefined;
  subtitle?: string | undefined;
}

export function BrandLogo(props: BrandLogoProps) {
  const { size = "md", className, showText = false, brandName = "Zelto" } = props;
  const { subtitle = "Sistema ERP & POS Multi-Tienda" } = props;
  const pixels = typeof size === "number" ? size : (sizes[size] ?? sizes.md);
  return (
    <div
      className={classNames(styles.brand, className)}
      style={{ "--logo": `${pixels}px` } as CSSProperties}
    >
      <img src="/brand/zelto-logo.png" alt={brandName} draggable={false} className={styles.logo} />
      {showText && (
        <div>
          <h2 className={styles.name}>{brandName}</h2>
          {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
        </div>
      )}
    </div>
  );
}
