/*
 * Draws the controls above the owner's device list: a card naming the chosen store, the counters,
 * and the search, refresh and status controls. It keeps no filter of its own. The values come in
 * through `filters`, and a control sends back only the field it changes through `onChange`, which
 * leaves the merging to the parent. The counters work on the list that is already filtered, so
 * they move with the controls.
 */
import { RefreshCw } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import { useAction } from "#app/widgets/useAction";
import type { Tenant } from "#core/db/records/tenant";
import type { Terminal } from "../cajaRules";
import { countStatus, type DeviceFilters, type DeviceStatusFilter } from "./businessDeviceRules";
import styles from "./DeviceFilterBar.module.css";

/**
 * Apart from "ALL", an id is compared directly with a device's status, so it must stay equal to
 * the stored word; the labels are free to change.
 */
const statuses: readonly Tab<DeviceStatusFilter>[] = [
  { id: "ALL", label: "Todos" },
  { id: "APPROVED", label: "Activos" },
  { id: "PENDING", label: "Pendientes" },
  { id: "SUSPENDED", label: "Suspendidos" },
  { id: "REVOKED", label: "Revocados" },
];

interface DeviceFilterBarProps {
  filters: DeviceFilters;
  /** What they leave. */
  shown: readonly Terminal[];
  tenants: readonly Tenant[];
  /**
   * Takes only the fields that change. A `business` of null is a change too, back to all
   * businesses, whereas leaving `business` out keeps the present choice.
   */
  onChange: (changes: Partial<DeviceFilters>) => void;
  onRefresh: () => Promise<void>;
}

export function DeviceFilterBar(props: DeviceFilterBarProps) {
  const { filters, shown, tenants, onChange, onRefresh } = props;
  // Null and "UNASSIGNED" stand for no store, so nothing is found for them and the card is left
  // out.
  const tenant = tenants.find(({ id }) => id === filters.business);
  // Its `isRunning` disables the refresh button, so a second press can't start another refresh
  // during the first.
  const refresh = useAction(onRefresh);
  // With three approved, one suspended and one revoked device in `shown`, the counters read 5, 3,
  // 0 and 2. Choosing the "PENDING" tab brings the approved and the blocked counters to 0.
  return (
    <>
      {tenant && (
        <SectionCard
          title={`Mostrando computadoras autorizadas para: ${tenant.tradeName || tenant.businessName}`}
          actions={
            <ActionButton
              label="Ver Todas las Empresas"
              variant="secondary"
              onClick={() => onChange({ business: null })}
            />
          }
        >
          Razón Social: {tenant.businessName} · RUC: {tenant.taxId || "sin registrar"}
        </SectionCard>
      )}
      <KpiBand>
        <KpiCard label="Total en Vista" value={shown.length} detail="Equipos listados" />
        <KpiCard
          label="Con Acceso Activo"
          value={countStatus(shown, "APPROVED")}
          detail="Pueden iniciar sesión"
        />
        <KpiCard
          label="Por Autorizar"
          value={countStatus(shown, "PENDING")}
          detail="Esperando aprobación"
        />
        <KpiCard
          label="Pausadas / Bloqueadas"
          value={countStatus(shown, "SUSPENDED", "REVOKED")}
          detail="Sin acceso a ventas"
        />
      </KpiBand>
      <div className={styles.bar}>
        <SearchInput
          value={filters.search}
          onChange={(search) => onChange({ search })}
          placeholder="Buscar por código (TERM-...), nombre de caja, hardware o empresa..."
          className={styles.search}
        />
        <IconButton
          icon={RefreshCw}
          label="Refrescar lista de computadoras"
          framed
          disabled={refresh.isRunning}
          onClick={() => void refresh.run()}
        />
        <TabBar
          tabs={statuses}
          activeTab={filters.status}
          onTabChange={(status) => onChange({ status })}
        />
      </div>
    </>
  );
}
