/** One stretch of a printed ticket. */
export type PrintBlock =
  | {
      readonly kind: "text";
      /** May hold line breaks. */
      readonly text: string;
      readonly align?: "left" | "center" | "right";
      readonly bold?: boolean;
      /** 2 doubles the width and the height of the letters. */
      readonly size?: 1 | 2;
      /** Doubles the height alone. */
      readonly tall?: boolean;
    }
  | {
      /** A label at the left edge and a value at the right one. */
      readonly kind: "columns";
      readonly left: string;
      readonly right: string;
      readonly bold?: boolean;
    }
  | { readonly kind: "separator"; readonly char?: string }
  | { readonly kind: "qr"; readonly data: string }
  | { readonly kind: "feed"; readonly lines: number };

export const separator: PrintBlock = { kind: "separator" };

export const centered = (text: string, look: { bold?: boolean; size?: 2 } = {}): PrintBlock => ({
  kind: "text",
  text,
  align: "center",
  ...look,
});

export const plain = (text: string): PrintBlock => ({ kind: "text", text });
export const strong = (text: string): PrintBlock => ({ kind: "text", text, bold: true });

export const row = (left: string, right: string, look: { bold?: boolean } = {}): PrintBlock => ({
  kind: "columns",
  left,
  right,
  ...look,
});

/** The text on lines of at most `width` characters. */
export const wrapTicketText = (text: string, width: number): string[] =>
  text.split(/\r?\n/).flatMap((paragraph) => wrapParagraph(paragraph, width));

function wrapParagraph(paragraph: string, width: number): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of paragraph.split(/\s+/).flatMap((word) => cutWord(word, width))) {
    const longer = line ? `${line} ${word}` : word;
    if (longer.length > width) {
      lines.push(line);
      line = word;
    } else {
      line = longer;
    }
  }
  return [...lines, line];
}

const cutWord = (word: string, width: number): readonly string[] =>
  word.match(new RegExp(`.{1,${width}}`, "g")) ?? [];

/** Both texts on one line where they fit, else the right one on a line of its own. */
export function layoutColumns(left: string, right: string, width: number): string[] {
  const value = right.slice(0, width);
  const room = width - value.length - 1;
  return room >= 1 && left.length <= room
    ? [left.padEnd(width - value.length) + value]
    : [...wrapTicketText(left, width), value.padStart(width)];
}
