import type { ReactNode } from "react";
import styles from "./FormButtons.module.css";
import { Notice } from "./Notice";
import { StickyActionBar } from "./StickyActionBar";

interface FormButtonsProps {
  /** Why it didn't work: it stands where the finger is, not above the end of a long page. */
  error: string | null;
  children: ReactNode;
}

/** The end of a page that is filled in: back and on; on a phone in reach of the thumb. */
export const FormButtons = ({ error, children }: FormButtonsProps) => (
  <StickyActionBar>
    <div className={styles.buttons}>
      {error && <Notice variant="danger">{error}</Notice>}
      {children}
    </div>
  </StickyActionBar>
);
