import { classNames } from "#app/widgets/classNames";
import { ReceiptQr } from "../receiptDialog/ReceiptQr";
import styles from "./PreviewBlock.module.css";
import type { PrintBlock } from "./printBlockRules";

/** One stretch of a ticket on the screen. */
export function PreviewBlock({ block }: { block: PrintBlock }) {
  switch (block.kind) {
    case "text": {
      const size = (block.size === 2 && styles.large) || (block.tall && styles.tall);
      return (
        <p
          className={classNames(size, block.bold && styles.bold)}
          style={{ textAlign: block.align ?? "left" }}
        >
          {block.text}
        </p>
      );
    }
    case "columns":
      return (
        <p className={classNames(styles.columns, block.bold && styles.bold)}>
          <span>{block.left}</span>
          <span>{block.right}</span>
        </p>
      );
    case "separator":
      return <hr className={styles.separator} />;
    case "feed":
      return <div className={styles.feed} />;
    case "qr":
      return <ReceiptQr data={block.data} />;
  }
}
