import { useState } from "react";
import { SettingConfirmDialog } from "#admin/settings/SettingConfirmDialog";
import { isAdminUser } from "#admin/staff/roleRules";
import { isKioskAvailable } from "#app/host/kioskMode";
import { useSession } from "#app/session";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { useKioskMode } from "./useKioskMode";

/** The setting of this device that keeps cashiers inside the application. */
export function KioskModeSection() {
  const { user } = useSession();
  return isKioskAvailable() && isAdminUser(user) && <KioskCard />;
}

function KioskCard() {
  const { enabled, status, busy, error, refusal, enable, exit } = useKioskMode();
  const [isAsking, setIsAsking] = useState(false);

  const question = enabled
    ? {
        title: "Quitar el modo kiosco",
        summary: "El equipo volverá a permitir salir de Zelto y usar otras aplicaciones.",
        confirmLabel: "Sí, quitar el modo kiosco",
      }
    : {
        title: "Fijar la app en este equipo",
        summary:
          "El equipo quedará fijado en Zelto: el cajero no podrá salir a otras aplicaciones sin aprobación de un administrador.",
        confirmLabel: "Sí, fijar la app",
      };

  return (
    <SectionCard
      title="Modo kiosco de este equipo"
      subtitle="Para salir, el cajero lo pide desde la barra lateral y un administrador lo aprueba en la campana."
    >
      <CheckboxField
        label="Fijar la app en este equipo"
        hint={
          status?.deviceOwner
            ? "Bloqueo total: la app es propietaria del dispositivo."
            : "Fijado de pantalla: se rompe con Atrás y Recientes. El bloqueo total requiere configurar la app como propietaria del dispositivo."
        }
        checked={enabled}
        disabled={busy || refusal !== null}
        onChange={() => setIsAsking(true)}
      />
      {refusal && <Notice variant="info">{refusal}</Notice>}
      {error && <Notice variant="danger">{error}</Notice>}
      {isAsking && (
        <SettingConfirmDialog
          level="PASSWORD"
          {...question}
          onCancel={() => setIsAsking(false)}
          onConfirm={() => {
            setIsAsking(false);
            void (enabled ? exit() : enable());
          }}
        />
      )}
    </SectionCard>
  );
}
