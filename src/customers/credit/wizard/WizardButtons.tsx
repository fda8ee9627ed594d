import type { ReactNode } from "react";
import { StickyActionBar } from "#app/widgets/StickyActionBar";
import styles from "./WizardButtons.module.css";

/** Back and on; on a phone in reach of the thumb. */
export const WizardButtons = ({ children }: { children: ReactNode }) => (
  <StickyActionBar>
    <div className={styles.buttons}>{children}</div>
  </StickyActionBar>
);
