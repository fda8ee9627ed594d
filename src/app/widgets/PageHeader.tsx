import { ArrowLeft, Lock } from "lucide-react";
import { type ReactNode, use } from "react";
import { classNames } from "./classNames";
import styles from "./PageHeader.module.css";
import { homeBackLabel, pageHeaderParts } from "./pageHeaderRules";
import { ShellHeaderContext } from "./ShellHeaderContext";

interface PageHeaderProps {
  title: string;
  subtitle?: ReactNode;
  onBack?: (() => void) | undefined;
  backLabel?: string | undefined;
  badge?: ReactNode;
  actions?: ReactNode;
  /** Shows "Solo lectura" where the actions would be. */
  isReadOnly?: boolean | undefined;
}

/** The top of a screen. Leaves out what the header of the phone or tablet shell already shows. */
export function PageHeader(props: PageHeaderProps) {
  const { title, subtitle, onBack, backLabel = homeBackLabel, badge, actions, isReadOnly } = props;
  const hasMore = Boolean(subtitle || badge || actions || isReadOnly);
  const facts = { title, backLabel, hasBack: onBack !== undefined, hasMore };
  const { isEmpty, shellShowsTitle, showsBack } = pageHeaderParts(facts, use(ShellHeaderContext));
  if (isEmpty) return null;

  return (
    <header className={styles.header}>
      <div className={styles.texts}>
        {showsBack && (
          <button type="button" className={styles.back} onClick={onBack}>
            <ArrowLeft size={16} />
            {backLabel}
          </button>
        )}
        <div className={styles.titleRow}>
          <h1 className={classNames(shellShowsTitle && "visually-hidden")}>{title}</h1>
          {badge && <span className={styles.badge}>{badge}</span>}
        </div>
        {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
      </div>
      {isReadOnly ? (
        <span className={styles.badge}>
          <Lock size={14} />
          Solo lectura
        </span>
      ) : (
        actions && <div className={styles.actions}>{actions}</div>
      )}
    </header>
  );
}
