import { PasswordField, TextField, type TextFieldProps } from "#app/widgets/TextField";

// A keyboard that corrects or capitalises keeps people out.
const asTyped = { autoCapitalize: "none", autoCorrect: "off", spellCheck: false } as const;

export function EmailField(props: TextFieldProps) {
  return (
    <TextField
      type="email"
      inputMode="email"
      autoComplete="username"
      enterKeyHint="next"
      {...asTyped}
      {...props}
    />
  );
}

export function CurrentPasswordField(props: Omit<TextFieldProps, "type">) {
  return <PasswordField enterKeyHint="go" {...asTyped} {...props} />;
}
