import type { ReactNode } from "react";
import { keepFieldsAbove } from "./fieldInSight";
import { useFormFactor } from "./formFactor";
import styles from "./StickyActionBar.module.css";

interface StickyActionBarProps {
  children: ReactNode;
  /** A class that stretches the bar to the edges of the screen, where `PageContainer` isn't around it. */
  bleedClassName?: string | undefined;
}

/** On a phone the actions of a screen stay in reach of the thumb. */
export function StickyActionBar(props: StickyActionBarProps) {
  const { children, bleedClassName = styles.bleed } = props;
  const { formFactor } = useFormFactor();
  if (formFactor !== "PHONE") return children;
  return (
    <div
      ref={keepFieldsAbove}
      data-sticky-action="true"
      className={`${styles.bar} ${bleedClassName}`}
    >
      {children}
    </div>
  );
}
