/*
 * Asks for a PIN, a pattern or nothing, and holds no state: the parent keeps the choice and gets a
 * whole new one with each change. Kind and value travel together, and the kind decides which field
 * shows the value.
 */
import { ChipField } from "#app/widgets/ChipField";
import { TextField } from "#app/widgets/TextField";
import { PatternLock } from "./PatternLock";
import { maxPinLength, type UnlockChoice } from "./unlockSecretRules";

interface UnlockInputProps {
  choice: UnlockChoice;
  onChange: (choice: UnlockChoice) => void;
}

/**
 * The const keeps the values as literal types, so that a chosen chip fits the kind of an
 * UnlockChoice.
 */
const kinds = [
  { value: "NONE", label: "No anotar" },
  { value: "PIN", label: "PIN o clave" },
  { value: "PATTERN", label: "Patrón" },
] as const;

/** The code that a customer tells so that the repair can be tried. */
export function UnlockInput({ choice, onChange }: UnlockInputProps) {
  const { kind, value } = choice;
  // Typing keeps the kind. Choosing a chip empties the value instead, since a typed PIN would make
  // no sense as a pattern.
  const change = (text: string) => onChange({ kind, value: text });
  return (
    <>
      <ChipField
        label="Desbloqueo del equipo (opcional)"
        options={kinds}
        value={kind}
        onChange={(chosen) => onChange({ kind: chosen, value: "" })}
      />
      {kind === "PIN" && (
        <TextField label="PIN o clave" maxLength={maxPinLength} value={value} onChange={change} />
      )}
      {kind === "PATTERN" && <PatternLock pattern={value} onChange={change} />}
      {kind !== "NONE" && (
        <p>Pídelo solo si la reparación lo necesita. Se borra al entregar o anular la orden.</p>
      )}
    </>
  );
}
