/*
 * Tells which other store is on view and that it is read-only, with a button that calls onBack to
 * return; the notice itself restricts nothing.
 */
import { Undo2 } from "lucide-react";
import { ActionButton } from "./ActionButton";
import { Notice } from "./Notice";
import { StatusBadge } from "./StatusBadge";

interface ConsultationNoticeProps {
  /** The store that is looked at from another one. */
  store: string;
  onBack: () => void;
}

export const ConsultationNotice = ({ store, onBack }: ConsultationNoticeProps) => (
  <Notice
    action={
      <ActionButton
        label="Volver a Mi Tienda"
        icon={Undo2}
        variant="secondary"
        size="sm"
        onClick={onBack}
      />
    }
  >
    Visualizando: {store} <StatusBadge>Solo lectura</StatusBadge>
  </Notice>
);
