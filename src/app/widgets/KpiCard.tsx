import { createContext, type ReactNode, use } from "react";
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

const AreUnread = createContext(false);

export function KpiCard(props: KpiCardProps) {
  const { label, value, icon, detail, variant = "default", pulse = false, onClick } = props;
  const isUnread = use(AreUnread);
  const look = isUnread ? [] : [styles[variant], pulse && styles.pulse];
  const content = (
    <>
      <span className={styles.texts}>
        <span className={styles.label}>{label}</span>
        <span className={classNames(styles.value, ...look)}>{isUnread ? "—" : whole(value)}</span>
        {detail && (
          <span className={classNames(styles.detail, isUnread && styles.unread)}>
            {whole(detail)}
          </span>
        )}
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

/** An amount stays on one line. */
const whole = (value: ReactNode): ReactNode =>
  typeof value === "string" ? value.replaceAll("S/ ", "S/\u00a0") : value;

interface KpiBandProps {
  /** What the figures count is still being read: until then it is no 0. */
  isUnread?: boolean;
  children: ReactNode;
}

/** Key figures in one band; the first one is the figure the screen is about. */
export const KpiBand = ({ isUnread = false, children }: KpiBandProps) => (
  <AreUnread value={isUnread}>
    <div className={styles.band}>{children}</div>
  </AreUnread>
);
