import type { RefObject } from "react";
import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { barcodeInputMarker } from "#app/scanner/useKeyboardWedgeScanner";
import { TextField } from "#app/widgets/TextField";
import styles from "./CodeField.module.css";

interface CodeFieldProps {
  label: string;
  /** What it is called when it is read out, where its label says too little. */
  name?: string | undefined;
  value: string;
  onChange: (code: string) => void;
  placeholder?: string | undefined;
  error?: string | undefined;
  startsFocused?: boolean | undefined;
  field?: RefObject<HTMLInputElement | null> | undefined;
  /** The code is whole: the camera has read it, or Enter was pressed. */
  onDone?: (() => void) | undefined;
}

/** A barcode: typed, read by the reader or by the camera. */
export const CodeField = ({ label, name, value, onChange, onDone, ...props }: CodeFieldProps) => (
  <div className={styles.row}>
    <TextField
      ref={props.field}
      label={label}
      aria-label={name}
      placeholder={props.placeholder ?? "Escanee con el lector u opcional"}
      value={value}
      onChange={onChange}
      error={props.error}
      data-starts-focused={props.startsFocused || undefined}
      onKeyDown={(event) => {
        if (event.key === "Enter") onDone?.();
      }}
      {...{ [barcodeInputMarker]: true }}
    />
    <CameraScanButton
      mode="SINGLE"
      title="Escanear el código"
      className={styles.camera}
      onCode={(code) => {
        onChange(code);
        onDone?.();
        return { ok: true, message: `Código ${code}` };
      }}
    />
  </div>
);
