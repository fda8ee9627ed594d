/*
 * Edits which modules a tenant has, starting from its stored list and saving through the caller's
 * onSave. The trade decides what is offered, what is recommended and what is kept on saving. The
 * tiles and the two buttons all replace the same `selected` list, and nothing leaves the dialog
 * before submit.
 */
import { useState } from "react";
import { isModuleEnabledForTenant } from "#admin/modules/storeModuleRules";
import { ActionButton } from "#app/widgets/ActionButton";
import { FormDialog } from "#app/widgets/FormDialog";
import { useAction } from "#app/widgets/useAction";
import type { Tenant } from "#core/db/records/tenant";
import {
  defaultModulesFor,
  isModuleAvailableFor,
  moduleCatalog,
  modulesForBusinessType,
} from "../moduleCatalogRules";
import styles from "./console.module.css";
import { tenantName } from "./directoryRules";
import { ModuleTiles } from "./ModuleTiles";

interface TenantModulesDialogProps {
  tenant: Tenant;
  onClose: () => void;
  onSave: (modules: readonly string[]) => Promise<void>;
}

/** What a business may use. */
export function TenantModulesDialog({ tenant, onClose, onSave }: TenantModulesDialogProps) {
  const { businessType, activeModules, taxId } = tenant;
  // A tenant without a trade is handled as PANADERIA when offering, recommending and saving.
  const trade = businessType ?? "PANADERIA";
  const offered = modulesForBusinessType(moduleCatalog, trade);
  // A missing and an empty list both count as not set: the offered modules that
  // isModuleEnabledForTenant accepts are ticked then. The function runs on mounting only, so a
  // later change of the tenant doesn't overwrite what has been ticked since.
  const [selected, setSelected] = useState<readonly string[]>(() =>
    activeModules?.length
      ? activeModules
      : offered.map(({ key }) => key).filter((key) => isModuleEnabledForTenant(key, tenant)),
  );
  const save = useAction(async () => {
    // A stored list is loaded unfiltered, so keys that aren't available for the trade are dropped
    // here.
    await onSave(selected.filter((key) => isModuleAvailableFor(key, trade)));
    onClose();
  }, "No se pudieron guardar los módulos");

  return (
    <FormDialog
      title={`Modulos Habilitados · ${tenantName(tenant)}`}
      submitLabel={save.isRunning ? "Guardando..." : "Guardar Modulos Habilitados"}
      action={save}
      onClose={onClose}
      wide
    >
      <p>{`RUC: ${taxId ?? ""} · Giro: ${businessType ?? "GENERAL"}`}</p>
      <div className={styles.bar}>
        <p>{`${selected.length} de ${offered.length} modulos habilitados para este negocio.`}</p>
        <ActionButton
          label="Activar Todos"
          size="sm"
          variant="secondary"
          onClick={() => setSelected(offered.map(({ key }) => key))}
        />
        <ActionButton
          label={`Recomendado (${trade})`}
          size="sm"
          variant="secondary"
          onClick={() => setSelected(defaultModulesFor(trade))}
        />
      </div>
      <ModuleTiles label="Modulos" modules={offered} selected={selected} onChange={setSelected} />
      <p>Los cambios se reflejaran instantaneamente para todos los usuarios de esta empresa.</p>
    </FormDialog>
  );
}
