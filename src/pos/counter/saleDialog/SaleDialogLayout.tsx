import { X } from "lucide-react";
import type { ReactNode, Ref } from "react";
import { useSession } from "#app/session";
import { BrandLogo } from "#app/widgets/BrandLogo";
import { classNames } from "#app/widgets/classNames";
import { businessDisplayName } from "#app/widgets/displayNameRules";
import { IconButton } from "#app/widgets/IconButton";
import styles from "./SaleDialogLayout.module.css";

interface SaleDialogLayoutProps {
  ref?: Ref<HTMLDivElement> | undefined;
  /** The module that it belongs to. */
  area: string;
  title: string;
  onClose: () => void;
  /** In the header, beside the title. */
  tools?: ReactNode;
  /** What one works with. */
  controls: ReactNode;
  /** What comes of it. */
  result: ReactNode;
  /** Which of the two takes the room that is left where they stand one below the other. */
  grows: "controls" | "result";
}

/** Fills the screen while a ticket is paid for or discounted. Stands inside an `Overlay`. */
export function SaleDialogLayout(props: SaleDialogLayoutProps) {
  const { ref, area, title, onClose, tools, controls, result, grows } = props;
  const { store } = useSession();
  return (
    <div ref={ref} className={classNames(styles.dialog, styles[`${grows}Grow`])}>
      <header className={styles.header}>
        <BrandLogo size={34} />
        <p className={styles.place}>
          {area} <span aria-hidden>/</span> <strong>{title}</strong>
        </p>
        {tools}
        <strong className={styles.business}>{businessDisplayName(store, "Zelto")}</strong>
        <IconButton icon={X} label="Cerrar" onClick={onClose} />
      </header>
      <div className={styles.controls}>{controls}</div>
      <div className={styles.result}>{result}</div>
    </div>
  );
}
