import { CircleAlert, CircleCheck } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import styles from "./PosToast.module.css";
import type { CartToast } from "./usePosCart";

/** A word about the last scan or change. It never takes a press: the next product is already on its way. */
export function PosToast({ toast: { kind, text } }: { toast: CartToast }) {
  const Icon = kind === "success" ? CircleCheck : CircleAlert;
  return (
    <p role="status" className={classNames(styles.toast, styles[kind])}>
      <Icon size={20} />
      {text}
    </p>
  );
}
