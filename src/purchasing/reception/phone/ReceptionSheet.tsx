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

export const ReceptionSheet = (props: ReceptionSheetProps) => (
  <BottomSheet isOpen={props.isOpen} onClose={props.onClose} label={props.title}>
    <div className={styles.sheet}>
      <h2>{props.title}</h2>
      <div className={styles.body}>{props.children}</div>
      {props.footer && <footer className={styles.footer}>{props.footer}</footer>}
    </div>
  </BottomSheet>
);
