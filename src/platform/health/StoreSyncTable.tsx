import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge, type StatusVariant } from "#app/widgets/StatusBadge";
import { displayDateTime } from "#core/calendar";
import { type StoreSync, type StoreSyncStatus, storeSyncStatus } from "./platformMetricRules";

const statuses: Readonly<Record<StoreSyncStatus, readonly [string, StatusVariant]>> = {
  OK: ["Al dia", "success"],
  LATE: ["Mas de 24 h", "warning"],
  NEVER: ["Nunca", "danger"],
};

const badge = ({ lastSyncAt }: StoreSync) => {
  const [label, variant] = statuses[storeSyncStatus(lastSyncAt, Date.now())];
  return <StatusBadge variant={variant}>{label}</StatusBadge>;
};
const lastSync = ({ lastSyncAt }: StoreSync) => (lastSyncAt ? displayDateTime(lastSyncAt) : "-");
const place = ({ parentTenantId }: StoreSync) => (parentTenantId ? "sucursal" : "");

const columns: readonly Column<StoreSync>[] = [
  {
    title: "Tienda",
    cell: (store) => <CellLines isBold title={store.tradeName} detail={place(store)} />,
  },
  {
    title: "Ultima sincronizacion",
    cell: (store) => (
      <>
        {badge(store)} {lastSync(store)}
      </>
    ),
  },
];

/** When each store last sent its data. */
export const StoreSyncTable = ({ stores }: { stores: readonly StoreSync[] }) => (
  <RecordList
    label="Tiendas"
    items={stores}
    keyOf={({ tenantId }) => tenantId}
    columns={columns}
    phoneRow={(store) => ({
      title: store.tradeName,
      subtitle: [place(store), lastSync(store)].filter(Boolean).join(" · "),
      trailing: badge(store),
    })}
  />
);
