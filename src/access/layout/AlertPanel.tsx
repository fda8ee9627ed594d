import { type ReactNode, useId } from "react";
import { Overlay } from "#app/widgets/Overlay";
import styles from "./AlertPanel.module.css";

interface AlertPanelProps {
  title: string;
  children: ReactNode;
}

/** A question over everything that goes away only when it is answered. */
export function AlertPanel({ title, children }: AlertPanelProps) {
  const id = useId();
  return (
    <Overlay labelledBy={id} onClose={() => {}} startsAt="first-field" className={styles.overlay}>
      <div className={styles.panel}>
        <h2 id={id}>{title}</h2>
        {children}
      </div>
    </Overlay>
  );
}
