/*
 * Checks how an answer is cut into blocks, by writing each block as one short line and comparing
 * these with the expected ones. The rows cover headings, lists, callouts and bold words, and that
 * HTML and links stay plain text.
 */
import { expect, test } from "vitest";
import { type MessageBlock, readMessage } from "./messageTextRules";

/** A block as one line: its kind, then its words with the bold ones in <b>. */
const written = (block: MessageBlock): string => {
  if (block.kind === "heading") return `heading ${block.text}`;
  // Lists and paragraphs are written the same way: a paragraph counts as a single item, so " / "
  // appears only between items of a list.
  const lines = "items" in block ? block.items : [block.parts];
  const words = lines.map((parts) =>
    parts.map(({ text, isBold }) => (isBold ? `<b>${text}</b>` : text)).join(""),
  );
  return `${block.kind} ${words.join(" / ")}`;
};

// Each row is an answer, then its blocks in order. The row with 56 letters makes a line of 60
// characters with its asterisks, one more than a heading may have, so it stays a bold paragraph.
test.for<[string, ...string[]]>([
  ["Hola", "paragraph Hola"],
  [
    "**Ventas (hoy):**\n- Pan: **12**\n• Torta",
    "heading Ventas (hoy):",
    "bullets Pan: <b>12</b> / Torta",
  ],
  ["1. Uno\n2) Dos", "numbers Uno / Dos"],
  ["7. Siete", "numbers Siete"],
  ["- Uno\n\n- Dos\n1. Tres", "bullets Uno", "bullets Dos", "numbers Tres"],
  ["### Caja\n#### Caja", "heading Caja", "paragraph #### Caja"],
  [`**${"x".repeat(56)}**`, `paragraph <b>${"x".repeat(56)}</b>`],
  ["ACCIÓN RECOMENDADA: pedir", "callout ACCIÓN RECOMENDADA: pedir"],
  ["**Acción recomendada:** pedir", "paragraph <b>Acción recomendada:</b> pedir"],
  ["Accion recomendada: pedir", "paragraph Accion recomendada: pedir"],
  ["<img src=x onerror=alert(1)>", "paragraph <img src=x onerror=alert(1)>"],
  ["[ver](javascript:alert(1))", "paragraph [ver](javascript:alert(1))"],
])("%j", ([content, ...blocks]) => {
  expect(readMessage(content).map(written)).toEqual(blocks);
});
