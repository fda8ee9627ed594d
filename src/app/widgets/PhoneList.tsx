import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./PhoneList.module.css";

export function PhoneListGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <ul aria-label={label} className={styles.group}>
      {children}
    </ul>
  );
}

interface PhoneListRowProps {
  title: ReactNode;
  subtitle?: ReactNode;
  leading?: ReactNode;
  trailing?: ReactNode;
  onPress?: (() => void) | undefined;
  disabled?: boolean | undefined;
}

export function PhoneListRow(props: PhoneListRowProps) {
  const { title, subtitle, leading, trailing, onPress, disabled } = props;
  const content = (
    <>
      {leading}
      <span className={styles.texts}>
        <span className={styles.title}>{title}</span>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
      </span>
      {trailing !== undefined && <span className={styles.trailing}>{trailing}</span>}
      {onPress && <ChevronRight size={20} />}
    </>
  );
  return (
    <li className={styles.item}>
      {onPress ? (
        <button type="button" className={styles.row} onClick={onPress} disabled={disabled}>
          {content}
        </button>
      ) : (
        <div className={styles.row}>{content}</div>
      )}
    </li>
  );
}
