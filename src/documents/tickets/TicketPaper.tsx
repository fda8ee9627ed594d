import type { ReactNode } from "react";
import styles from "./TicketPaper.module.css";

interface TicketPaperProps {
  paper: "58mm" | "80mm";
  children: ReactNode;
}

/** A ticket as it comes out of the printer: as wide as its paper, in letters of one width. */
export const TicketPaper = ({ paper, children }: TicketPaperProps) => (
  <article className={styles.paper} data-paper={paper}>
    {children}
  </article>
);
