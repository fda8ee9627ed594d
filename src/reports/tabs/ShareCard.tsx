/*
 * Draws one share of a whole as a list item with its amount and a bar, and supplies the list that
 * holds such items.
 */
import type { ReactNode } from "react";
import type { IconComponent } from "#app/widgets/icon";
import { type ChartColour, ShareBar } from "#app/widgets/ShareBar";
import styles from "./ShareCard.module.css";

interface ShareCardProps {
  title: string;
  icon?: IconComponent | undefined;
  /** "12.5%" */
  share?: string | undefined;
  /**
   * Formatted by the caller, like the share; only the percentage is a number.
   */
  amount: string;
  /**
   * Each text is also its React key, so the texts of one card must differ.
   */
  details: readonly string[];
  /** Of the bar. */
  percent: number;
  colour?: ChartColour | undefined;
}

/** One part of a whole: what it is, what it comes to, and how much of the whole that is. */
export function ShareCard(props: ShareCardProps) {
  // Renamed with a capital, because JSX takes a lowercase tag for an HTML element.
  const { title, icon: Icon, share, amount, details, percent, colour } = props;
  return (
    <li className={styles.card}>
      <div className={styles.head}>
        {Icon && <Icon size={18} />}
        <h3 className={styles.title}>{title}</h3>
        {share && <span className={styles.share}>{share}</span>}
      </div>
      <span className={styles.amount}>{amount}</span>
      <ShareBar percent={percent} colour={colour} />
      <span className={styles.details}>
        {details.map((detail) => (
          <span key={detail}>{detail}</span>
        ))}
      </span>
    </li>
  );
}

/**
 * Cards are li elements and belong inside this list.
 */
export const ShareCards = ({ children }: { children: ReactNode }) => (
  <ul className={styles.cards}>{children}</ul>
);
