import { TextField } from "#app/widgets/TextField";

interface DocumentDateFieldProps {
  /** YYYY-MM-DD */
  value: string;
  onChange: (date: string) => void;
}

/** The day printed on the document: the purchases register shows it. */
export const DocumentDateField = (props: DocumentDateFieldProps) => (
  <TextField label="Fecha del documento" type="date" {...props} />
);
