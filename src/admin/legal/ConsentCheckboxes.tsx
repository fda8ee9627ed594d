/*
 * Shows one checkbox per consent and opens the legal text that belongs to it. The ticks live in
 * the parent: a click goes out through onChange and comes back as a new selection. The sole state
 * kept here is which document is open, shared by all the "Ver" buttons and the one
 * LegalDocumentSheet below the boxes.
 */
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { CheckboxField } from "#app/widgets/CheckboxField";
import styles from "./ConsentCheckboxes.module.css";
import {
  type ConsentSelection,
  type ConsentType,
  consentDocumentOf,
  consentItems,
  missingRequiredConsents,
  viewableConsentDocuments,
} from "./consents";
import { LegalDocumentSheet } from "./LegalDocumentSheet";
import { type LegalDocumentType, legalDocuments } from "./legalDocuments";

interface ConsentCheckboxesProps {
  selection: ConsentSelection;
  /**
   * Receives the new state of one box; the parent has to store it in selection, or the box stays
   * as it was.
   */
  onChange: (type: ConsentType, isTicked: boolean) => void;
  /** From the first attempt to go on: what is still missing says so. */
  showErrors?: boolean;
  /**
   * Left out, it falls back to the boxes of the business registration.
   */
  items?: typeof consentItems;
}

/** What somebody agrees to, each with the document that he agrees to. */
export function ConsentCheckboxes(props: ConsentCheckboxesProps) {
  const { selection, onChange, showErrors = false, items = consentItems } = props;
  const [opened, setOpened] = useState<LegalDocumentType | null>(null);
  // Worked out anew on each render, so an error goes away as soon as its box is ticked. With
  // showErrors on and { terminos: true } selected, the result is ["privacidad"]; marketing is not
  // required and cannot appear.
  const missing = showErrors ? missingRequiredConsents(items, selection) : [];

  // The marketing box gets no "Ver" button although consentDocumentOf gives it a document, because
  // viewableConsentDocuments leaves it out. The button's aria-label adds the document title, since
  // several buttons reading just "Ver" would sound alike in a screen reader.
  return (
    <fieldset className={styles.group}>
      <legend className="visually-hidden">Consentimientos</legend>
      {items.map(({ type, label, isRequired }) => (
        <div key={type} className={styles.item}>
          <CheckboxField
            label={isRequired ? label : `${label} (opcional)`}
            checked={selection[type] === true}
            onChange={(isTicked) => onChange(type, isTicked)}
            error={missing.includes(type) ? "Marca esta casilla para continuar." : null}
          />
          {viewableConsentDocuments.includes(type) && (
            <ActionButton
              label="Ver"
              aria-label={`Ver ${legalDocuments[consentDocumentOf[type]].title}`}
              variant="secondary"
              onClick={() => setOpened(consentDocumentOf[type])}
            />
          )}
        </div>
      ))}
      <LegalDocumentSheet type={opened} onClose={() => setOpened(null)} />
    </fieldset>
  );
}
