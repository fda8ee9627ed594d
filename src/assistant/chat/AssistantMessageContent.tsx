import styles from "./AssistantMessageContent.module.css";
import { type MessageBlock, readMessage, type TextPart } from "./messageTextRules";

interface AssistantMessageContentProps {
  content: string;
  role: "user" | "ai";
}

/** What somebody typed stands as it was typed; an answer has headings, lists and words in bold. */
export function AssistantMessageContent({ content, role }: AssistantMessageContentProps) {
  if (role === "user") return <p className={styles.typed}>{content}</p>;
  return (
    <div className={styles.answer}>
      {readMessage(content).map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an answer never changes
        <Block key={index} block={block} />
      ))}
    </div>
  );
}

function Block({ block }: { block: MessageBlock }) {
  switch (block.kind) {
    case "heading":
      return <h3>{block.text}</h3>;
    case "paragraph":
    case "callout":
      return (
        <p className={block.kind === "callout" ? styles.callout : undefined}>
          <Words parts={block.parts} />
        </p>
      );
    default: {
      const List = block.kind === "bullets" ? "ul" : "ol";
      return (
        <List>
          {block.items.map((parts, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: as above
            <li key={index}>
              <Words parts={parts} />
            </li>
          ))}
        </List>
      );
    }
  }
}

const Words = ({ parts }: { parts: readonly TextPart[] }) =>
  parts.map(({ text, isBold }, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: as above
    isBold ? <strong key={index}>{text}</strong> : text,
  );
