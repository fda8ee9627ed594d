import { Trash2, X } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";

interface ClearTicketButtonProps {
  lineCount: number;
  onClear: () => void;
}

/** One line is soon there again. More are asked about, and a second tap in the same place keeps them. */
export function ClearTicketButton({ lineCount, onClear }: ClearTicketButtonProps) {
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      {isAsking && (
        <ActionButton
          label="Vaciar"
          aria-label="Confirmar vaciar ticket"
          variant="danger"
          size="sm"
          onClick={onClear}
        />
      )}
      <IconButton
        icon={isAsking ? X : Trash2}
        label={isAsking ? "No vaciar ticket" : "Vaciar ticket"}
        onClick={isAsking || lineCount > 1 ? () => setIsAsking(!isAsking) : onClear}
      />
    </>
  );
}
