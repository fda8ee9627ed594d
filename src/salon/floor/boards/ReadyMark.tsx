import { BellRing } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import styles from "./ReadyMark.module.css";

/** A dish waits to be served at this table. */
export const ReadyMark = ({ className }: { className?: string | undefined }) => (
  <span title="Plato listo en cocina" className={classNames(styles.mark, className)}>
    <BellRing size={12} />
    Listo
  </span>
);
