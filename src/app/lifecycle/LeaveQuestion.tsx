import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import type { HeldUntil } from "#app/widgets/navigationGuard";
import { useAction } from "#app/widgets/useAction";
import { useHeldNavigation } from "#app/widgets/useHeldNavigation";
import { useUnloadWarning } from "#app/widgets/useUnloadWarning";

interface LeaveQuestionProps {
  /** Whether something in progress would be lost. */
  isHolding: boolean;
  until?: HeldUntil | undefined;
  /** "Salir sin cobrar" */
  label: string;
  icon: LucideIcon;
  children: ReactNode;
}

/** Asks whoever leaves a screen in the middle of something, or loads the page anew. */
export function LeaveQuestion(props: LeaveQuestionProps) {
  const { isHolding, until, label, icon, children } = props;
  useUnloadWarning(isHolding);
  const { held, stay } = useHeldNavigation(isHolding, until);
  const leave = useAction(async () => {
    stay(); // what is left may be a part of the screen: the question ends with it
    held?.proceed();
  });
  return (
    held && (
      <ConfirmDialog
        title={`¿${label}?`}
        icon={icon}
        confirmLabel={label}
        isDanger
        action={leave}
        onClose={stay}
      >
        {children}
      </ConfirmDialog>
    )
  );
}
