import { FilePen } from "lucide-react";
import { ConfirmDialog } from "./ConfirmDialog";
import { useAction } from "./useAction";
import { useHeldNavigation } from "./useHeldNavigation";
import { useUnloadWarning } from "./useUnloadWarning";

interface UnsavedQuestionProps {
  onLeave: () => void;
  onStay: () => void;
}

/** Asked before what somebody typed is thrown away. */
export function UnsavedQuestion({ onLeave, onStay }: UnsavedQuestionProps) {
  const leave = useAction(async () => onLeave());
  return (
    <ConfirmDialog
      title="¿Salir sin guardar?"
      icon={FilePen}
      confirmLabel="Salir sin guardar"
      cancelLabel="Seguir editando"
      isDanger
      action={leave}
      onClose={onStay}
    >
      Lo que escribiste se pierde.
    </ConfirmDialog>
  );
}

/** For a form that is a page of its own. While something typed is in it, whoever leaves it is asked first. */
export function UnsavedPageQuestion({ isHolding }: { isHolding: boolean }) {
  useUnloadWarning(isHolding);
  const { held, stay } = useHeldNavigation(isHolding);
  return (
    held && (
      <UnsavedQuestion
        onLeave={() => {
          stay(); // what is left may be a part of the screen: the question ends with it
          held.proceed();
        }}
        onStay={stay}
      />
    )
  );
}
