import { Hammer } from "lucide-react";
import { type ReactNode, useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { ModalShell } from "#app/widgets/ModalShell";

/** Stands where a module will be once it exists. */
export const UnavailableModule = ({ action }: { action: ReactNode }) => (
  <EmptyState icon={Hammer} title="Este módulo todavía no está disponible." action={action} />
);

export function UnavailableDialog({ title, onClose }: { title: string; onClose: () => void }) {
  return (
    <ModalShell id={useId()} title={title} onClose={onClose}>
      <UnavailableModule action={<ActionButton label="Entendido" onClick={onClose} />} />
    </ModalShell>
  );
}
