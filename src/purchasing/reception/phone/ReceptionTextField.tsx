import { TextField, type TextFieldProps } from "#app/widgets/TextField";

/** What stands on a paper is no prose: the keyboard corrects nothing. */
export const ReceptionTextField = (props: TextFieldProps) => (
  <TextField
    enterKeyHint="next"
    autoCapitalize="sentences"
    autoCorrect="off"
    spellCheck={false}
    {...props}
  />
);
