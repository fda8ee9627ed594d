import type { ComponentProps } from "react";
import styles from "./LinkButton.module.css";

type LinkButtonProps = Omit<ComponentProps<"button">, "type" | "className">;

/** A quiet way to somewhere else, written like a link. */
export function LinkButton(props: LinkButtonProps) {
  return <button {...props} type="button" className={styles.link} />;
}

/** Several of them under a form. */
export function LinkRow({ children }: Pick<LinkButtonProps, "children">) {
  return <div className={styles.row}>{children}</div>;
}
