import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { classNames } from "./classNames";
import styles from "./PhoneList.module.css";

export function PhoneListGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <ul aria-label={label} className={styles.group}>
      {children}
    </ul>
  );
}

/** What a row says. */
export interface PhoneRecord {
  readonly title: ReactNode;
  readonly subtitle?: ReactNode;
  /** Where that isn't enough: a line more, or badges for what must catch the eye. */
  readonly more?: ReactNode;
  readonly leading?: ReactNode;
  readonly trailing?: ReactNode;
  /** Buttons at the end of the row, beside what a press on it does. */
  readonly actions?: ReactNode;
}

interface PhoneListRowProps extends PhoneRecord {
  onPress?: (() => void) | undefined;
  disabled?: boolean | undefined;
  /** It doesn't count any more. */
  isFaded?: boolean | undefined;
}

export function PhoneListRow(props: PhoneListRowProps) {
  const { title, subtitle, more, leading, trailing, actions, onPress, disabled, isFaded } = props;
  const content = (
    <>
      {leading}
      <span className={styles.texts}>
        <span className={styles.title}>{title}</span>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
        {more && <span className={styles.more}>{more}</span>}
      </span>
      {trailing !== undefined && <span className={styles.trailing}>{trailing}</span>}
      {onPress && !actions && <ChevronRight size={20} />}
    </>
  );
  return (
    <li className={classNames(styles.item, isFaded && styles.faded)}>
      {onPress ? (
        <button type="button" className={styles.row} onClick={onPress} disabled={disabled}>
          {content}
        </button>
      ) : (
        <div className={styles.row}>{content}</div>
      )}
      {actions && <div className={styles.actions}>{actions}</div>}
    </li>
  );
}
