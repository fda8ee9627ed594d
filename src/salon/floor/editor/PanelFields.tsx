/*
 * Supplies the input controls that panels use to edit a piece. The two committed fields hold
 * unfinished typing in their own state and call onCommit on blur or Enter, provided the content
 * differs from the value given. That state is filled from the value at mount alone, so a parent
 * must give the field a new key to show a later value. The size steppers hold no state and pass a
 * function of the current piece to their parent.
 */
import { useState } from "react";
import { NumberField, TextField } from "#app/widgets/TextField";
import { parseNumberInput } from "#core/db/money/numbers";
import { maxDecorTextLength } from "../floorPieceRules";
import { floorPlan } from "../floorPlanRules";
import { Stepper } from "./Stepper";

interface CommittedNumberProps {
  label: string;
  value: number;
  onCommit: (value: number) => void;
}

/** A number that counts once the field is left, or with Enter. */
export function CommittedNumber({ label, value, onCommit }: CommittedNumberProps) {
  const [typed, setTyped] = useState(String(value));
  function commit() {
    // Blank text becomes NaN without being parsed, so clearing the field brings the old number
    // back instead of committing one.
    const number = typed.trim() ? parseNumberInput(typed) : Number.NaN;
    if (!Number.isFinite(number) || number === value) setTyped(String(value));
    else onCommit(number);
  }
  return (
    <NumberField
      label={label}
      value={typed}
      inputMode="numeric"
      onChange={setTyped}
      onBlur={commit}
      onKeyDown={(event) => event.key === "Enter" && commit()}
    />
  );
}

interface CommittedTextProps {
  label: string;
  value: string;
  onCommit: (value: string) => void;
}

/** A text that counts once the field is left, or with Enter. */
export function CommittedText({ label, value, onCommit }: CommittedTextProps) {
  const [typed, setTyped] = useState(value);
  const commit = () => {
    if (typed !== value) onCommit(typed);
  };
  return (
    <TextField
      label={label}
      value={typed}
      maxLength={maxDecorTextLength}
      onChange={setTyped}
      onBlur={commit}
      onKeyDown={(event) => event.key === "Enter" && commit()}
    />
  );
}

interface SizeSteppersProps {
  labels: readonly [width: string, height: string];
  piece: { readonly w: number; readonly h: number };
  minSide: number;
  /**
   * Takes a function, not a finished size, so that each step adds to the size the piece has when
   * the change runs.
   */
  onChange: (change: (piece: { w: number; h: number }) => { w: number } | { h: number }) => void;
}

export function SizeSteppers({ labels, piece, minSide, onChange }: SizeSteppersProps) {
  const limits = { min: minSide, max: floorPlan.longestSide, step: floorPlan.step };
  return (
    <>
      <Stepper
        label={labels[0]}
        value={piece.w}
        {...limits}
        onStep={(by) => onChange(({ w }) => ({ w: w + by }))}
      />
      <Stepper
        label={labels[1]}
        value={piece.h}
        {...limits}
        onStep={(by) => onChange(({ h }) => ({ h: h + by }))}
      />
    </>
  );
}
