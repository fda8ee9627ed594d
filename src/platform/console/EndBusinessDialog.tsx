import { useEffect, useEffectEvent, useState } from "react";
import { unsentWorkWarning } from "#access/terminals/removal/removalWarningRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { Notice } from "#app/widgets/Notice";
import { type Business, devicesOfBusiness, tenantName } from "./directoryRules";
import { PasswordConfirmDialog } from "./PasswordConfirmDialog";

interface EndBusinessDialogProps {
  business: Business;
  onClose: () => void;
  onConfirm: () => Promise<void>;
}

/** Closes a business, or deletes a trial with everything that it has. */
export function EndBusinessDialog(props: EndBusinessDialogProps) {
  const { business, onClose, onConfirm } = props;
  const tenant = business.root;
  const texts = tenant.isSandbox ? trialTexts : realTexts;
  const [warnings, setWarnings] = useState<readonly string[] | null>(null);

  const look = useEffectEvent(async () => setWarnings(await findUnsentWork(business)));
  useEffect(() => void look(), []);

  return (
    <PasswordConfirmDialog
      title={`${texts.title} · ${tenantName(tenant)}`}
      confirmLabel={texts.confirmLabel}
      canConfirm={warnings !== null}
      typeToConfirm={tenantName(tenant)}
      onClose={onClose}
      onConfirm={onConfirm}
      warning={
        <>
          <p>
            <strong>{texts.what}</strong>
          </p>
          <p>{texts.afterwards}</p>
        </>
      }
    >
      {warnings === null && <p>Buscando cajas con ventas sin subir...</p>}
      {warnings && warnings.length > 0 && (
        <Notice variant="danger">
          {warnings.map((warning) => (
            <p key={warning}>{warning}</p>
          ))}
        </Notice>
      )}
    </PasswordConfirmDialog>
  );
}

/** What is lost when the business ends now: work that its tills hold back, and whatever the silent ones did. */
async function findUnsentWork(business: Business): Promise<string[]> {
  const { terminals, platform } = serviceRegistry;
  const [devices, reports] = await Promise.all([
    terminals.getAllTerminals().catch(() => null),
    platform.fetchReports(),
  ]);
  if (!devices) return ["No se pudo leer qué cajas tiene: pueden tener ventas sin subir."];
  return devicesOfBusiness(business, devices)
    .filter(({ status }) => status === "APPROVED")
    .flatMap((device) => {
      const report = reports.find(({ terminalId }) => terminalId === device.id) ?? null;
      const name = `"${device.deviceName}"`;
      return unsentWorkWarning(device, report, Date.now()).map((warning) =>
        warning.includes(name) ? warning : `${name}: ${warning}`,
      );
    });
}

const trialTexts = {
  title: "Borrar negocio de prueba",
  confirmLabel: "Borrar definitivamente",
  what: "Es un negocio de prueba: se borran el negocio, sus sucursales, ventas, productos y equipos, en este equipo y en la nube.",
  afterwards: "Antes se descarga un respaldo en este equipo. No se puede deshacer.",
};

const realTexts = {
  title: "Cerrar negocio",
  confirmLabel: "Cerrar negocio",
  what: "El negocio y sus sucursales quedan cerrados: nadie vuelve a entrar y sus cajas quedan revocadas.",
  afterwards:
    "Sus ventas y comprobantes se conservan en la nube, como exige SUNAT. Antes se descarga un respaldo y luego se quita de este equipo.",
};
