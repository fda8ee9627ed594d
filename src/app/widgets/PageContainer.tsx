import type { ReactNode } from "react";
import { classNames } from "./classNames";
import styles from "./PageContainer.module.css";

/** The frame of a module's screen: its parts one below the other, with room around them. */
export function PageContainer(props: { children: ReactNode; className?: string | undefined }) {
  return <div className={classNames(styles.page, props.className)}>{props.children}</div>;
}
