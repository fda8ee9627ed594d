/*
 * Shows a legal document in a bottom sheet. The title and version come at once from
 * legalDocuments, while the text itself is loaded when the sheet opens and passes through a
 * loading, a failed or a finished state. The finished text is drawn section by section, each with
 * its paragraphs and, where it has one, a table turned into lists.
 */
import { useEffect, useState } from "react";
import { BottomSheet } from "#app/widgets/BottomSheet";
import styles from "./LegalDocumentSheet.module.css";
import {
  type LegalDocument,
  type LegalDocumentType,
  type LegalSection,
  legalDocuments,
  loadLegalDocument,
} from "./legalDocuments";
import { legalHolder } from "./legalHolder";

interface LegalDocumentSheetProps {
  /** The document to read; nothing is shown while there is none. */
  type: LegalDocumentType | null;
  onClose: () => void;
}

export function LegalDocumentSheet({ type, onClose }: LegalDocumentSheetProps) {
  // The early return is possible because this component calls no hooks; a hook added below it
  // would break React's rule of a fixed hook order.
  if (!type) return null;
  const { title, version } = legalDocuments[type];
  // The key on DocumentText makes React mount it afresh for another type. It starts again at
  // "loading", and a late answer for the former document cannot replace the new text.
  return (
    <BottomSheet isOpen onClose={onClose} label={title}>
      <article className={styles.document}>
        <h2>{title}</h2>
        <p className={styles.version}>Versión {version}</p>
        <DocumentText key={type} type={type} />
      </article>
    </BottomSheet>
  );
}

function DocumentText({ type }: { type: LegalDocumentType }) {
  // One value holds all three states, so both strings must be ruled out before summary and
  // sections are read.
  const [text, setText] = useState<LegalDocument | "loading" | "failed">("loading");
  useEffect(() => {
    // The second argument of then handles a rejected load; without it the reader would stay at
    // "Cargando..." for good.
    loadLegalDocument(type).then(setText, () => setText("failed"));
  }, [type]);

  if (text === "loading") return <p role="status">Cargando...</p>;
  if (text === "failed") {
    // When loading fails, the reader still gets the address of the same document on the website.
    const address = `${legalHolder.site}${legalDocuments[type].path}`;
    return <p role="alert">No se pudo abrir el documento. Revisalo en {address}</p>;
  }
  return (
    <>
      <p>{text.summary}</p>
      {text.sections.map((section) => (
        <Section key={section.heading} {...section} />
      ))}
    </>
  );
}

/**
 * Paragraphs are keyed by their own text, so the same paragraph must not stand twice in one
 * section.
 */
function Section({ heading, paragraphs, table }: LegalSection) {
  return (
    <section>
      <h3>{heading}</h3>
      {paragraphs.map((paragraph) => (
        <p key={paragraph}>{paragraph}</p>
      ))}
      {table && <SectionTable rows={table} />}
    </section>
  );
}

/** Each row stands as a small list of its own: five columns of sentences fit on no phone. */
function SectionTable({ rows: [columns = [], ...rows] }: { rows: readonly (readonly string[])[] }) {
  // The first row holds the column names and gives no list of its own: the rows ["Servicio", "Qué
  // trata"] and ["Envío de correos", "..."] make one list with two pairs. Cells are matched to
  // names by position. First cells must be unique within a table, as must column names, because
  // they serve as React keys. An empty table yields no rows and draws nothing.
  return rows.map((row) => (
    <dl key={row[0]} className={styles.row}>
      {row.map((cell, index) => (
        <div key={columns[index]}>
          <dt>{columns[index]}</dt>
          <dd>{cell}</dd>
        </div>
      ))}
    </dl>
  ));
}
