import { X } from "lucide-react";
import type { ReactNode } from "react";
import { classNames } from "./classNames";
import { IconButton } from "./IconButton";
import type { IconComponent } from "./icon";
import styles from "./ModalShell.module.css";
import { Overlay } from "./Overlay";

interface ModalShellProps {
  /** The id given to the title, which names the dialog. */
  id: string;
  title: string;
  icon?: IconComponent | undefined;
  onClose: () => void;
  /** What Escape and a back press do where that is something else. */
  onLeave?: (() => void) | undefined;
  /** What the button at the top is called where "Cerrar" says too little. */
  closeLabel?: string | undefined;
  /** Something is being saved: the dialog stays until it is done. */
  isBusy?: boolean | undefined;
  wide?: boolean | undefined;
  ignoresClicksBeside?: boolean | undefined;
  children: ReactNode;
  footer?: ReactNode;
}

/** A dialog over the page, there while it is mounted. */
export function ModalShell(props: ModalShellProps) {
  const { id, title, icon: Icon, onClose, isBusy = false, wide = false, children, footer } = props;
  const { closeLabel = "Cerrar", onLeave = onClose } = props;

  return (
    <Overlay
      labelledBy={id}
      onClose={() => !isBusy && onLeave()}
      startsAt="first-field"
      ignoresClicksBeside={props.ignoresClicksBeside}
      className={styles.overlay}
    >
      <div className={classNames(styles.panel, wide && styles.wide)}>
        <header className={styles.header}>
          {Icon && (
            <span className={styles.icon}>
              <Icon size={20} />
            </span>
          )}
          <h2 id={id} className={styles.title}>
            {title}
          </h2>
          <IconButton
            icon={X}
            label={closeLabel}
            onClick={() => !isBusy && onClose()}
            aria-disabled={isBusy || undefined}
          />
        </header>
        <div className={styles.body}>{children}</div>
        {footer && <footer className={styles.footer}>{footer}</footer>}
      </div>
    </Overlay>
  );
}
