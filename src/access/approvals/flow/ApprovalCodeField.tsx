import { TextField, type TextFieldProps } from "#app/widgets/TextField";

interface ApprovalCodeFieldProps
  extends Partial<Pick<TextFieldProps, "label" | "placeholder" | "hint">> {
  code: string;
  onChange: (code: string) => void;
}

/** The 4 digits that an administrator tells whoever needs his yes. */
export const ApprovalCodeField = ({ code, onChange, ...texts }: ApprovalCodeFieldProps) => (
  <TextField
    label="Código del administrador"
    placeholder="4 dígitos"
    {...texts}
    type="password"
    inputMode="numeric"
    autoComplete="one-time-code"
    value={code}
    onChange={(typed) => onChange(typed.replace(/\D/g, "").slice(0, 4))}
  />
);
