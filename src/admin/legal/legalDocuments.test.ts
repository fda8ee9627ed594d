/*
 * Pins the legal texts to their registered digests, so that no wording changes without its
 * registry entry changing too. One pass over the registered types flattens and hashes each
 * document, another checks its numbering and tables, and the last test spells out the plain-text
 * layout on a small sample.
 */
import { createHash } from "node:crypto";
import { expect, test, vi } from "vitest";
import {
  flattenLegalDocument,
  type LegalDocumentType,
  legalDocuments,
  legalDocumentText,
  loadLegalDocument,
} from "./legalDocuments";

// The digests are of the texts without the data of whoever runs this installation.
for (const name of Object.keys(import.meta.env)) {
  // Has to run before any document is loaded: `legalHolder` reads these variables once, when its
  // module is evaluated, and the loaders import the texts when a test asks for them.
  if (name.startsWith("VITE_LEGAL_")) vi.stubEnv(name, "");
}

const types = Object.keys(legalDocuments) as LegalDocumentType[];

test.each(types)("the text of %s is the published one", async (type) => {
  const text = await legalDocumentText(type);
  const digest = createHash("sha256").update(text).digest("hex");
  // A changed text was not accepted by anybody yet: give it a new version, then this digest.
  expect(digest).toBe(legalDocuments[type].sha256);
});

test.each(types)("%s numbers its sections, and its tables are whole", async (type) => {
  const document = await loadLegalDocument(type);
  expect(document.type).toBe(type);
  document.sections.forEach(({ heading, table = [] }, index) => {
    expect(heading).toMatch(new RegExp(`^${index + 1}\\. `));
    // Counts the distinct row lengths: no table gives 0, a rectangular one 1, and a row that lacks
    // a cell makes it 2 and fails.
    expect(new Set(table.map((row) => row.length)).size).toBeLessThanOrEqual(1);
  });
  expect(document.sections.at(-1)?.heading).toMatch(/Referencias legales$/);
});

test("a document as plain text", () => {
  const table = [
    ["a", "b", "c"],
    ["1", "2", "3"],
  ];
  const sections = [
    { heading: "1. Uno", paragraphs: ["Hola.", "Adiós."] },
    { heading: "2. Dos", paragraphs: [], table },
  ];
  expect(flattenLegalDocument({ type: "terminos", summary: "Resumen.", sections })).toBe(
    "Términos y Condiciones\n\nVersión 2026-10-28\n\nResumen.\n\n1. Uno\n\nHola.\n\nAdiós.\n\n2. Dos\n\na | b | c\n1 | 2 | 3\n",
  );
});
