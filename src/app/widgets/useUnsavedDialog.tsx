import { type FormEvent, useState } from "react";
import { UnsavedQuestion } from "./UnsavedQuestion";
import { useUnloadWarning } from "./useUnloadWarning";

/** For a dialog with something typed in it: a slip of the finger must not close it, and a back press asks first. */
export function useUnsavedDialog(isHolding: boolean, onClose: () => void) {
  const [isAsking, setIsAsking] = useState(false);
  useUnloadWarning(isHolding);
  return {
    /** What `ModalShell` needs to know of it. */
    guard: {
      ignoresClicksBeside: isHolding,
      onLeave: () => (isHolding ? setIsAsking(true) : onClose()),
    },
    question: isAsking && <UnsavedQuestion onLeave={onClose} onStay={() => setIsAsking(false)} />,
  };
}

/** Whether something was typed that takes more than a moment to type again: a single field doesn't. */
export function useTypedMark() {
  const [isTyped, setIsTyped] = useState(false);
  return {
    isTyped,
    noteInput: (event: FormEvent<HTMLElement>) => {
      if (hasSeveralFields(event.currentTarget)) setIsTyped(true);
    },
  };
}

/** A group of radio buttons is one field. */
function hasSeveralFields(form: HTMLElement): boolean {
  const fields = [...form.querySelectorAll("input, select, textarea")];
  const nameOf = (field: Element) =>
    field instanceof HTMLInputElement && field.type === "radio" ? field.name : field;
  return new Set(fields.map(nameOf)).size > 1;
}
