/*
 * Shows the filtered devices as a table, or as compact rows on a phone, with the actions that each
 * device's state allows. Small helpers inside the component turn a device into its store, status
 * chip, badge and buttons, and both layouts share them. `menuOf` chooses the menu entries, and
 * choosing one only calls the matching function of `actions`. The table changes no device itself.
 */
import { ArrowLeftRight, Ban, CirclePause, CirclePlay, MonitorX, Trash2, X } from "lucide-react";
import { platformLabel } from "#access/deviceAccess/deviceScreenRules";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu, type MenuItem } from "#app/widgets/ActionMenu";
import { EmptyState } from "#app/widgets/EmptyState";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { displayDateTime } from "#core/calendar";
import type { Tenant } from "#core/db/records/tenant";
import { type CajaStatus, type Terminal, unfetchedStatus } from "../cajaRules";
import { businessTypeLabel, fullStoreName } from "./businessDeviceRules";
import styles from "./TerminalTable.module.css";
import type { TerminalAdmin } from "./useTerminalAdmin";

interface TerminalTableProps {
  devices: readonly Terminal[];
  tenants: readonly Tenant[];
  thisDevice: Terminal;
  actions: TerminalAdmin;
  /**
   * Must change when the filters do; it is passed on to `RecordList` untouched.
   */
  listKey: string;
}

export function TerminalTable(props: TerminalTableProps) {
  const { devices, tenants, thisDevice, actions, listKey } = props;
  // Either match is enough, so a record with another id but the same fingerprint is still marked
  // as the owner's own machine, and isn't offered "Mover".
  const isThisDevice = ({ id, fingerprint }: Terminal) =>
    id === thisDevice.id || fingerprint === thisDevice.fingerprint;
  const tenantOf = (device: Terminal) => tenants.find(({ id }) => id === device.tenantId);

  // The phone row has one line for the store, so it gets the name alone; the wide table adds the
  // type of business and the legal name.
  const storeOf = (device: Terminal) => {
    const tenant = tenantOf(device);
    return tenant ? fullStoreName(tenant) : "Pendiente de asignar negocio";
  };

  // `isUnfetched` goes before the status: an approved device whose permission hasn't been
  // collected shows the chip of `unfetchedStatus` and not "Autorizada".
  const status = (device: Terminal) => {
    const { label, tone } = device.isUnfetched ? unfetchedStatus : statusChips[device.status];
    return <StatusBadge variant={tone}>{label}</StatusBadge>;
  };
  // Gives false for other devices, which React draws as nothing.
  const ownBadge = (device: Terminal) =>
    isThisDevice(device) && <StatusBadge variant="brand">Esta Laptop / PC</StatusBadge>;
  // Approval stands outside the menu as a button of its own, for pending devices only. The
  // accessible labels carry the device's name because the visible words repeat from row to row.
  const buttons = (device: Terminal) => (
    <div className={styles.actions}>
      {device.status === "PENDING" && (
        <ActionButton
          label="Aprobar"
          aria-label={`Aprobar ${device.deviceName}`}
          size="sm"
          onClick={() => actions.approve(device)}
        />
      )}
      <ActionMenu
        label={`Acciones para ${device.deviceName}`}
        items={menuOf(device, isThisDevice(device), actions)}
      />
    </div>
  );

  const columns: readonly Column<Terminal>[] = [
    {
      title: "Computadora / Caja",
      // `requestedBy` may be missing; `filter(Boolean)` then drops it, so that no separator is
      // left hanging after the fingerprint.
      cell: (device) => (
        <CellLines
          isBold
          title={
            <>
              {device.deviceName} {ownBadge(device)}
            </>
          }
          detail={[device.fingerprint, device.requestedBy && `Solicitado por ${device.requestedBy}`]
            .filter(Boolean)
            .join(" · ")}
        />
      ),
    },
    {
      title: "Negocio Autorizado",
      // The store is looked up once here and its absence handled first, as the three texts below
      // all need a real tenant.
      cell: (device) => {
        const tenant = tenantOf(device);
        if (!tenant) return "Pendiente de asignar negocio";
        return (
          <CellLines
            title={`${fullStoreName(tenant)} · ${businessTypeLabel(tenant)}`}
            detail={tenant.businessName}
          />
        );
      },
    },
    {
      title: "Hardware & SO",
      isWideOnly: true,
      // Both lines leave out their empty parts, so a device that has only `osInfo` shows it
      // without a separator.
      cell: ({ osInfo, browserInfo, platform, hardwareSummary }) => (
        <CellLines
          title={[osInfo, browserInfo].filter(Boolean).join(" · ")}
          detail={[platformLabel(platform), hardwareSummary].filter(Boolean).join(" · ")}
        />
      ),
    },
    { title: "Estado de Acceso", cell: status },
    { title: "Última Conexión", cell: ({ lastSeenAt }) => displayDateTime(lastSeenAt) || "N/A" },
    { title: "Acciones", isTitleHidden: true, isNumeric: true, cell: buttons },
  ];

  // `devices` is already filtered, so the empty state means that nothing fits the filters, not
  // that no device exists.
  return (
    <RecordList
      label="Computadoras"
      items={devices}
      keyOf={({ id }) => id}
      listKey={listKey}
      columns={columns}
      phoneRow={(device) => ({
        title: device.deviceName,
        subtitle: storeOf(device),
        more: (
          <>
            {status(device)} {ownBadge(device)} {device.fingerprint}
          </>
        ),
        actions: buttons(device),
      })}
      empty={
        <EmptyState
          icon={MonitorX}
          title="No se encontraron computadoras registradas para este criterio de búsqueda."
        />
      }
    />
  );
}

/**
 * Typed as a full record of the statuses, so adding a status to `Terminal` fails to compile until
 * it has a chip. It may stand below the component because it is read only while rendering, after
 * the module has loaded.
 */
const statusChips: Readonly<Record<Terminal["status"], CajaStatus>> = {
  APPROVED: { label: "Autorizada", tone: "success" },
  PENDING: { label: "Pendiente", tone: "warning" },
  SUSPENDED: { label: "Pausada", tone: "neutral" },
  REVOKED: { label: "Revocada", tone: "danger" },
};

/**
 * The menu follows the device's state: a pending one can be rejected, an approved one moved,
 * suspended, revoked or removed, a suspended one reactivated or removed, and a revoked one only
 * dropped from the list.
 */
function menuOf(device: Terminal, isThisDevice: boolean, actions: TerminalAdmin): MenuItem[] {
  // Binds the action to this device, so the menu can call `onSelect` without arguments.
  const item = (label: string, icon: MenuItem["icon"], act: (device: Terminal) => void) => ({
    label,
    icon,
    onSelect: () => act(device),
  });
  const remove = { ...item("Quitar", Trash2, actions.remove), isDanger: true };
  // Comes before the switch because an unfetched device still has a status; an approved one would
  // otherwise be offered moving and suspending as well.
  if (device.isUnfetched) return [remove];
  // There is no default case: the return type makes the compiler complain if a new status isn't
  // handled.
  switch (device.status) {
    case "PENDING":
      return [item("Rechazar", X, actions.reject)];
    case "APPROVED":
      // The owner's own machine gets no "Mover", but the other three entries remain.
      return [
        ...(isThisDevice ? [] : [item("Mover", ArrowLeftRight, actions.move)]),
        item("Suspender", CirclePause, actions.suspend),
        { ...item("Revocar", Ban, actions.revoke), isDanger: true },
        remove,
      ];
    case "SUSPENDED":
      return [item("Reactivar", CirclePlay, actions.reactivate), remove];
    case "REVOKED":
      return [{ ...item("Eliminar de la lista", Trash2, actions.forget), isDanger: true }];
  }
}
