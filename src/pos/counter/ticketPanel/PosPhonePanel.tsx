/*
 * Tells someone on a phone that charging needs a tablet or a PC, and offers other ways to go on.
 * Sales and reception appear only if canOpen allows them. The way back to the applications has no
 * condition, so at least one button is there even when both modules are refused.
 */
import { MonitorSmartphone } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import styles from "./PosPhonePanel.module.css";

/**
 * Both functions take the same module names. The panel asks canOpen first and leaves the button
 * out when it says no.
 */
export interface PhoneWays {
  onOpenModule: (module: "SALES" | "RECEPTION") => void;
  canOpen: (module: "SALES" | "RECEPTION") => boolean;
}

interface PosPhonePanelProps extends PhoneWays {
  onBackToApps: () => void;
}

export const PosPhonePanel = (props: PosPhonePanelProps) => (
  <EmptyState
    icon={MonitorSmartphone}
    title="Cobrar se hace en tablet o PC"
    description="Desde el teléfono puedes supervisar el negocio, recibir mercadería y consultar. Para cobrar usa una tablet o una PC autorizada."
    action={
      <div className={styles.ways}>
        {props.canOpen("SALES") && (
          <ActionButton label="Ventas del día" onClick={() => props.onOpenModule("SALES")} />
        )}
        {props.canOpen("RECEPTION") && (
          <ActionButton
            label="Recepción de mercadería"
            variant="secondary"
            onClick={() => props.onOpenModule("RECEPTION")}
          />
        )}
        <ActionButton
          label="Volver a las aplicaciones"
          variant="secondary"
          onClick={props.onBackToApps}
        />
      </div>
    }
  />
);
