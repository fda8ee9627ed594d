import { SelectField } from "#app/widgets/SelectField";
import { PasswordField } from "#app/widgets/TextField";
import type { ManagerGate } from "./useManagerGate";

interface ManagerFieldsProps {
  gate: ManagerGate;
  /** What the list of managers is called. */
  label: string;
  /** The password is the first thing to type. */
  startsFocused?: boolean;
}

/** Who says yes, and with which password. */
export const ManagerFields = ({ gate, label, startsFocused }: ManagerFieldsProps) => (
  <>
    <SelectField
      label={label}
      options={gate.managers.map(({ id, name }) => ({ value: id, label: name }))}
      value={gate.manager?.id ?? ""}
      onChange={gate.chooseManager}
    />
    <PasswordField
      label="Contraseña del encargado"
      autoComplete="off"
      data-starts-focused={startsFocused || undefined}
      value={gate.password}
      onChange={gate.setPassword}
    />
  </>
);
