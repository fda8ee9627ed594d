import { ChartTable } from "./ChartTable";
import { type ChartColour, ShareBar } from "./ShareBar";
import styles from "./ShareBars.module.css";

export interface Share {
  readonly key: string;
  readonly name: string;
  /** Softly behind the name. */
  readonly detail?: string | undefined;
  /** What it comes to, the main figure last. */
  readonly texts: readonly string[];
  readonly percent: number;
  readonly colour?: ChartColour | undefined;
}

/** What the parts of a whole come to, one bar below the other. */
export function ShareBars({ label, shares }: { label: string; shares: readonly Share[] }) {
  return (
    <>
      <div aria-hidden className={styles.bars}>
        {shares.map(({ key, name, detail, texts, percent, colour }) => (
          <div key={key}>
            <div className={styles.line}>
              <span className={styles.name}>
                {name} {detail && <span className={styles.soft}>{detail}</span>}
              </span>
              <span className={styles.texts}>
                {texts.map((text) => (
                  <span key={text}>{text}</span>
                ))}
              </span>
            </div>
            <ShareBar percent={percent} colour={colour} />
          </div>
        ))}
      </div>
      <ChartTable
        label={label}
        rows={shares.map(({ name, detail, texts }) => ({
          name: detail ? `${name} ${detail}` : name,
          texts,
        }))}
      />
    </>
  );
}
