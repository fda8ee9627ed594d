import { CircleAlert, CircleCheck, Info, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { classNames } from "./classNames";
import styles from "./Notice.module.css";

interface NoticeProps {
  /** Danger is read out at once, the others when the reader gets there. */
  variant?: "info" | "success" | "warning" | "danger" | undefined;
  children: ReactNode;
  /** A button that puts it right. */
  action?: ReactNode;
}

const icons = { info: Info, success: CircleCheck, warning: TriangleAlert, danger: CircleAlert };

/** A sentence on a coloured ground, in the place it is about. */
export function Notice({ variant = "info", children, action }: NoticeProps) {
  const Icon = icons[variant];
  return (
    <div className={classNames(styles.notice, styles[variant])}>
      <Icon size={20} />
      <div role={variant === "danger" ? "alert" : "status"} className={styles.text}>
        {children}
      </div>
      {action}
    </div>
  );
}
