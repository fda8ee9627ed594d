/*
 * Wraps a native file input in a Field and shows the chosen file's name beside a paperclip. The
 * input is emptied after each choice, so the name comes from the file prop and the caller has to
 * keep the file.
 */
import { Paperclip } from "lucide-react";
import { Field, type FieldTexts } from "./Field";
import styles from "./FileField.module.css";

interface FileFieldProps extends FieldTexts {
  accept: string;
  file: File | null;
  onChange: (file: File | null) => void;
  disabled?: boolean | undefined;
}

/** A file from this device, named where it was chosen. */
export function FileField({ accept, file, onChange, disabled, ...texts }: FileFieldProps) {
  return (
    <Field {...texts}>
      {(wiring) => (
        <div className={styles.frame}>
          <input
            {...wiring}
            type="file"
            accept={accept}
            disabled={disabled}
            className={styles.input}
            onChange={(event) => {
              // Has to come before the reset below, which empties the input's file list. Without a
              // file the caller gets null.
              onChange(event.target.files?.[0] ?? null);
              event.target.value = ""; // the same file can be chosen again
            }}
          />
          <span className={styles.name} aria-hidden>
            <Paperclip size={16} />
            {file?.name ?? "Elegir archivo..."}
          </span>
        </div>
      )}
    </Field>
  );
}
