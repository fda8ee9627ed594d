import type { ReactNode } from "react";
import { classNames } from "./classNames";
import { IconWell } from "./IconWell";
import type { IconComponent } from "./icon";
import styles from "./KpiCard.module.css";

interface KpiCardProps {
  label: string;
  value: ReactNode;
  icon?: IconComponent | undefined;
  detail?: ReactNode;
  /** The colour of the value. */
  variant?: "default" | "brand" | "success" | "warning" | "danger" | undefined;
  /** Puts a pulsing dot before the value: something waits for an answer. */
  pulse?: boolean | undefined;
  onClick?: (() => void) | undefined;
}

export function KpiCard(props: KpiCardProps) {
  const { label, value, icon, detail, variant = "default", pulse = false, onClick } = props;
  const content = (
    <>
      <span className={styles.texts}>
        <span className={styles.label}>{label}</span>
        <span className={classNames(styles.value, styles[variant], pulse && styles.pulse)}>
          {value}
        </span>
        {detail && <span className={styles.detail}>{detail}</span>}
      </span>
      {icon && <IconWell icon={icon} />}
    </>
  );
  return onClick ? (
    <button type="button" className={styles.card} onClick={onClick}>
      {content}
    </button>
  ) : (
    <div className={styles.card}>{content}</div>
  );
}

/** Key figures in one band; the first one is the figure the screen is about. */
export function KpiBand({ children }: { children: ReactNode }) {
  return <div className={styles.band}>{children}</div>;
}
