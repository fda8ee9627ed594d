/** A piece of a sentence, in bold or not. */
export interface TextPart {
  readonly text: string;
  readonly isBold: boolean;
}

/** What an answer is made of. It is text and nothing else: whatever looks like HTML or a link is shown as typed. */
export type MessageBlock =
  | { readonly kind: "heading"; readonly text: string }
  | { readonly kind: "paragraph" | "callout"; readonly parts: readonly TextPart[] }
  | { readonly kind: "bullets" | "numbers"; readonly items: readonly (readonly TextPart[])[] };

interface OpenList {
  readonly kind: "bullets" | "numbers";
  readonly items: (readonly TextPart[])[];
}

/**
 * Group 1 is set only for a bullet sign, which is how the two kinds are told apart. The space
 * after the sign is required, so "**Pan**" is no list item.
 */
const listItem = /^(?:([-*•])|\d+[.)])\s+(.+)$/;
const markedHeading = /^#{1,3}\s+(.+)$/;
/**
 * Counts the four asterisks too: at most 55 characters remain as the heading's text.
 */
const longestHeading = 59;
const calloutStarts = ["acción recomendada:", "acción sugerida:", "estrategia sugerida:"];

/**
 * Goes line by line: list items gather in the open list, any other line becomes a block of its
 * own, and blank lines yield none.
 */
export function readMessage(content: string): MessageBlock[] {
  const blocks: MessageBlock[] = [];
  let openList = null as OpenList | null;
  for (const line of content.split(/\r\n|\r|\n/).map((text) => text.trim())) {
    const [, bullet, item] = listItem.exec(line) ?? [];
    if (item === undefined) {
      // Even a blank line ends the list, so "- Uno", a blank line and "- Dos" make two lists.
      openList = null;
      if (line) blocks.push(readLine(line));
      continue;
    }
    const kind = bullet ? "bullets" : "numbers";
    if (openList?.kind !== kind) {
      openList = { kind, items: [] };
      // The list is pushed while still empty; items added to `openList` later show up in `blocks`,
      // as both hold the same object.
      blocks.push(openList);
    }
    openList.items.push(textParts(item));
  }
  return blocks;
}

function readLine(line: string): MessageBlock {
  // Headings are tried before callouts, so a callout's opening words set wholly in bold on a short
  // line make a heading.
  const heading = markedHeading.exec(line)?.[1] ?? boldLine(line);
  if (heading !== undefined) return { kind: "heading", text: heading };
  const isCallout = calloutStarts.some((start) => line.toLowerCase().startsWith(start));
  return { kind: isCallout ? "callout" : "paragraph", parts: textParts(line) };
}

const boldLine = (line: string): string | undefined =>
  line.length > 4 && line.length <= longestHeading && line.startsWith("**") && line.endsWith("**")
    ? line.slice(2, -2)
    : undefined;

const textParts = (text: string): TextPart[] =>
  text
    .split(/(\*\*[^*]+\*\*)/)
    .map((part, index) =>
      index % 2 === 1 ? { text: part.slice(2, -2), isBold: true } : { text: part, isBold: false },
    )
    .filter((part) => part.text);
