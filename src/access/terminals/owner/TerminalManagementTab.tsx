/*
 * Puts together the owner's screen of devices and holds its filters, the one state that the cards,
 * the filter bar and the table share. The full list comes from `terminals`, is narrowed by
 * `filterDevices` on each render, and goes to both the counters and the table. Row actions go
 * through `useTerminalAdmin`, whose `approving`, `moving` and `question` decide which dialog is
 * drawn over the list. The dialogs call back into `terminals` to carry out the change.
 */
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { TenantId } from "#core/db/records/ids";
import type { Terminal } from "../cajaRules";
import { KnownTerminals } from "../KnownTerminals";
import { TerminalQuestion } from "../removal/TerminalQuestion";
import { type TerminalControls, useFreshTerminals } from "../useTerminals";
import { ApproveTerminalModal } from "./ApproveTerminalModal";
import { BusinessCards } from "./BusinessCards";
import { type DeviceFilters, filterDevices } from "./businessDeviceRules";
import { DeviceFilterBar } from "./DeviceFilterBar";
import { ReassignTerminalModal } from "./ReassignTerminalModal";
import { TerminalTable } from "./TerminalTable";
import { useTerminalAdmin } from "./useTerminalAdmin";

interface TerminalManagementTabProps {
  terminals: TerminalControls;
  thisDevice: Terminal;
  /** The business whose devices are shown first; all of them without it. */
  startsAt?: TenantId | undefined;
}

/** For the platform's owner: every device of every business. */
export function TerminalManagementTab(props: TerminalManagementTabProps) {
  // Without `startsAt` the filter begins at null, which means all businesses.
  const { terminals, thisDevice, startsAt = null } = props;
  const { stores: tenants } = useSession();
  // `startsAt` is only the initial choice: a later change of the prop doesn't move a filter that
  // is already in use.
  const [filters, setFilters] = useState<DeviceFilters>({
    business: startsAt,
    search: "",
    status: "ALL",
  });
  const admin = useTerminalAdmin(terminals, thisDevice);
  useFreshTerminals(terminals, thisDevice);

  // The list may be absent; an empty one then lets the filters and counters work without a special
  // case.
  const devices = terminals.allTerminals ?? [];
  const shown = filterDevices(devices, tenants, filters);
  // Merges into the filters of the current render, so fields that must change together belong in
  // one call: a second call from the same render would overwrite the first.
  const changeFilters = (changes: Partial<DeviceFilters>) => setFilters({ ...filters, ...changes });
  // `otherwise` is handed on for an id that no store has, so each place can use its own words: the
  // same missing store reads differently in the device's card and in the notice.
  const nameOf = (id: TenantId | null, otherwise: string) =>
    workplaceDisplayName(
      tenants.find((tenant) => tenant.id === id),
      otherwise,
    );
  // True only if the full list has this device and the filters took it out. The first half keeps
  // the notice away while the list is absent or doesn't contain the device, when resetting the
  // filters wouldn't bring it back.
  const isHidden =
    devices.some(({ id }) => id === thisDevice.id) && !shown.some(({ id }) => id === thisDevice.id);

  // The notice's button resets all three filters, since any one of them may be hiding the device.
  // The table's `listKey` is the filters as text, so it changes with their content and not with
  // each new object.
  return (
    <KnownTerminals terminals={terminals}>
      <SectionCard
        title="Este equipo"
        actions={
          thisDevice.status === "APPROVED" && <StatusBadge variant="success">Aprobado</StatusBadge>
        }
      >
        <p>
          <strong>{thisDevice.deviceName}</strong> · Código: {thisDevice.fingerprint}
        </p>
        <p>
          {[thisDevice.osInfo, thisDevice.browserInfo].filter(Boolean).join(" · ")} · Negocio:{" "}
          {nameOf(thisDevice.tenantId, "Soporte Zelto (sin negocio)")}
        </p>
      </SectionCard>
      <BusinessCards
        devices={devices}
        tenants={tenants}
        chosen={filters.business}
        onChoose={(business) => changeFilters({ business })}
      />
      <DeviceFilterBar
        filters={filters}
        shown={shown}
        tenants={tenants}
        onChange={changeFilters}
        onRefresh={terminals.refresh}
      />
      {isHidden && (
        <Notice
          action={
            <ActionButton
              label="Ver Todas las Terminales"
              variant="secondary"
              size="sm"
              onClick={() => setFilters({ business: null, search: "", status: "ALL" })}
            />
          }
        >
          Tu equipo actual ({thisDevice.deviceName} · {thisDevice.fingerprint}) está asignado a{" "}
          {nameOf(thisDevice.tenantId, "Sin Asignar")}. Actualmente estás filtrando la lista por{" "}
          {nameOf(filters.business, "otro criterio")}.
        </Notice>
      )}
      <TerminalTable
        devices={shown}
        tenants={tenants}
        thisDevice={thisDevice}
        actions={admin}
        listKey={JSON.stringify(filters)}
      />
      {admin.approving && (
        <ApproveTerminalModal
          terminal={admin.approving}
          tenants={tenants}
          business={filters.business}
          onApprove={terminals.approve}
          onClose={admin.close}
        />
      )}
      {admin.moving && (
        <ReassignTerminalModal
          {...admin.moving}
          tenants={tenants}
          onReassign={terminals.reassign}
          onClose={admin.close}
        />
      )}
      {admin.question && <TerminalQuestion question={admin.question} onClose={admin.close} />}
    </KnownTerminals>
  );
}
