/*
 * Wraps CountDialog for transfers, with a fixed truck icon and a line above the content.
 */
import { Truck } from "lucide-react";
import type { ComponentProps } from "react";
import { CountDialog } from "#app/widgets/CountDialog";
import styles from "./TransferDialog.module.css";

/**
 * The icon is left out, so callers can't pass one that would be ignored.
 */
interface TransferDialogProps extends Omit<ComponentProps<typeof CountDialog>, "icon"> {
  /** Where the goods come from. */
  subtitle: string;
}

export const TransferDialog = ({ subtitle, children, ...dialog }: TransferDialogProps) => (
  <CountDialog {...dialog} icon={Truck}>
    <div className={styles.content}>
      <p className={styles.subtitle}>{subtitle}</p>
      {children}
    </div>
  </CountDialog>
);
