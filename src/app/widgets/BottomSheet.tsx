import { X } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./BottomSheet.module.css";
import { IconButton } from "./IconButton";
import { Overlay } from "./Overlay";

interface BottomSheetProps {
  isOpen: boolean;
  onClose: () => void;
  /** What the sheet is called when it is read out. */
  label: string;
  children: ReactNode;
}

export function BottomSheet({ isOpen, onClose, label, children }: BottomSheetProps) {
  if (!isOpen) return null;
  return (
    <Overlay label={label} onClose={onClose} className={styles.overlay}>
      <div className={styles.sheet}>
        <div className={styles.top}>
          <span className={styles.handle} />
          <IconButton icon={X} label="Cerrar" onClick={onClose} className={styles.close} />
        </div>
        <div className={styles.content}>{children}</div>
      </div>
    </Overlay>
  );
}
