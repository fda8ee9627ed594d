import type { ReactNode } from "react";
import { BottomSheet } from "#app/widgets/BottomSheet";
import styles from "./ReceptionSheet.module.css";

interface ReceptionSheetProps {
  isOpen: boolean;
  onClose: () => void;
  title: string;
  /** Stays in reach of the thumb. */
  footer?: ReactNode;
  children: ReactNode;
}

export function ReceptionSheet({ isOpen, onClose, title, footer, children }: ReceptionSheetProps) {
  return (
    <BottomSheet isOpen={isOpen} onClose={onClose} label={title}>
      <div className={styles.sheet}>
        <h2>{title}</h2>
        {children}
        {footer && <footer className={styles.footer}>{footer}</footer>}
      </div>
    </BottomSheet>
  );
}
