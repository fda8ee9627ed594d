import { CameraScanButton } from "#app/scanner/CameraScanButton";
import { TextField } from "#app/widgets/TextField";
import { barcodeInputMarker } from "../useKeyboardWedgeScanner";
import styles from "./CodeField.module.css";

interface CodeFieldProps {
  label: string;
  /** What it is called when it is read out, where its label says too little. */
  name?: string | undefined;
  value: string;
  onChange: (code: string) => void;
}

/** A barcode: typed, read by the reader or by the camera. */
export const CodeField = ({ label, name, value, onChange }: CodeFieldProps) => (
  <div className={styles.row}>
    <TextField
      label={label}
      aria-label={name}
      placeholder="Escanee con el lector u opcional"
      value={value}
      onChange={onChange}
      {...{ [barcodeInputMarker]: true }}
    />
    <CameraScanButton
      mode="SINGLE"
      title="Escanear el código"
      className={styles.camera}
      onCode={(code) => {
        onChange(code);
        return { ok: true, message: `Código ${code}` };
      }}
    />
  </div>
);
