/*
 * Two password inputs without state of their own: typing in one reports the new text together with
 * the present value of the other.
 */
import { FieldGrid } from "#app/widgets/Field";
import { PasswordField } from "#app/widgets/TextField";

interface TestPasswordFieldsProps {
  password: string;
  confirm: string;
  /**
   * Called even while the two values differ; comparing them is left to whoever submits.
   */
  onChange: (password: string, confirm: string) => void;
}

/** The password of an administrator who enters without e-mail. */
export const TestPasswordFields = ({ password, confirm, onChange }: TestPasswordFieldsProps) => (
  <FieldGrid>
    <PasswordField
      label="Clave (8 o más caracteres)"
      autoComplete="new-password"
      required
      value={password}
      onChange={(typed) => onChange(typed, confirm)}
    />
    <PasswordField
      label="Repite la clave"
      autoComplete="new-password"
      required
      value={confirm}
      onChange={(typed) => onChange(password, typed)}
    />
  </FieldGrid>
);
