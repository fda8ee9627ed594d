import { X } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./BottomSheet.module.css";
import { classNames } from "./classNames";
import { IconButton } from "./IconButton";
import { Overlay } from "./Overlay";

interface BottomSheetProps {
  isOpen: boolean;
  onClose: () => void;
  /** What the sheet is called when it is read out. */
  label: string;
  /** As high as its content, as for a few buttons. */
  isShort?: boolean | undefined;
  children: ReactNode;
}

export function BottomSheet({ isOpen, onClose, label, isShort, children }: BottomSheetProps) {
  if (!isOpen) return null;
  return (
    <Overlay label={label} onClose={onClose} className={styles.overlay}>
      <div className={classNames(styles.sheet, isShort && styles.short)}>
        <div className={styles.top}>
          <span className={styles.handle} />
          <IconButton icon={X} label="Cerrar" onClick={onClose} className={styles.close} />
        </div>
        <div className={styles.content}>{children}</div>
      </div>
    </Overlay>
  );
}
