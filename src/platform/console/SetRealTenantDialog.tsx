/*
 * Asks for the RUC and, where needed, a new administrator address before a trial becomes a real
 * business. On mounting it looks up the present administrator; if that address ends in the test
 * domain, a second field appears and must be filled before the dialog can be confirmed.
 * PasswordConfirmDialog checks the password first, and only then do the RUC check and the caller's
 * onConfirm run.
 */
import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { TextField } from "#app/widgets/TextField";
import type { Tenant } from "#core/db/records/tenant";
import { isValidRuc } from "#einvoice/customerDocumentRules";
import { tenantName } from "./directoryRules";
import { PasswordConfirmDialog } from "./PasswordConfirmDialog";

interface SetRealTenantDialogProps {
  tenant: Tenant;
  /** Of accounts that enter without e-mail; null where there are none. */
  testDomain: string | null;
  onClose: () => void;
  onConfirm: (taxId: string, adminEmail: string) => Promise<void>;
}

/** A trial becomes a business that hands out real documents. */
export function SetRealTenantDialog(props: SetRealTenantDialogProps) {
  const { tenant, testDomain, onClose, onConfirm } = props;
  const [taxId, setTaxId] = useState(tenant.taxId ?? "");
  const [formerEmail, setFormerEmail] = useState("");
  const [adminEmail, setAdminEmail] = useState("");
  // False while the lookup runs, when it fails and when it finds nobody, because formerEmail is
  // empty then; in those cases no new address is asked for.
  const isUnreachable = testDomain !== null && formerEmail.endsWith(`@${testDomain}`);

  useEffect(() => {
    // Drops an answer that arrives after unmounting, or for a tenant shown before.
    let isOver = false;
    serviceRegistry.platform.findAdministrator(tenant.id).then(
      (email) => !isOver && setFormerEmail(email ?? ""),
      () => {}, // the cloud asks for the new address all the same
    );
    return () => {
      isOver = true;
    };
  }, [tenant.id]);

  return (
    <PasswordConfirmDialog
      title={`Pasar a negocio real · ${tenantName(tenant)}`}
      confirmLabel="Pasar a negocio real"
      canConfirm={!isUnreachable || adminEmail.trim() !== ""}
      onClose={onClose}
      onConfirm={async () => {
        // The field keeps what was typed; only here is it reduced to digits, so "20-100070970" is
        // checked and passed on as 20100070970.
        const digits = taxId.replace(/\D/g, "");
        if (!isValidRuc(digits)) throw new Error("El RUC no es valido. Revise sus 11 digitos.");
        // The address goes on as typed, and as an empty string when none was entered.
        await onConfirm(digits, adminEmail);
      }}
      warning={
        <>
          <p>
            <strong>Podra facturar en LIVE. Ya no se podra borrar, solo cerrar.</strong>
          </p>
          <p>No se puede volver a negocio de prueba. Confirme el RUC del negocio:</p>
        </>
      }
    >
      <TextField label="RUC del negocio" inputMode="numeric" value={taxId} onChange={setTaxId} />
      {isUnreachable && (
        <TextField
          label="Nuevo correo del administrador"
          required
          type="email"
          hint={`Ahora entra con ${formerEmail}, al que no llegan mensajes. En el nuevo recibirá su invitación.`}
          value={adminEmail}
          onChange={setAdminEmail}
        />
      )}
    </PasswordConfirmDialog>
  );
}
