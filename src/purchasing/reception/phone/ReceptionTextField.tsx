import { TextField, type TextFieldProps } from "#app/widgets/TextField";

/** Phones correct what they think is a word: names and numbers of a supplier's paper are none. */
export const ReceptionTextField = (props: TextFieldProps) => (
  <TextField
    enterKeyHint="next"
    autoCapitalize="sentences"
    autoCorrect="off"
    spellCheck={false}
    {...props}
  />
);
