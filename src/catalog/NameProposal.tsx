import type { ReactNode } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";

interface NameProposalProps {
  name: string;
  onUse: (name: string) => void;
  /** Why it is proposed. */
  children: ReactNode;
}

/** Proposes a brand or a category that the store has already. */
export const NameProposal = ({ name, onUse, children }: NameProposalProps) => (
  <Notice
    action={
      <ActionButton
        label={`Usar ${name}`}
        size="sm"
        variant="secondary"
        onClick={() => onUse(name)}
      />
    }
  >
    {children}
  </Notice>
);
