import { ChartColumn, Plus, Settings, Wrench } from "lucide-react";
import { useDeferredValue, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { FilterChip } from "#app/widgets/FilterChip";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SearchInput } from "#app/widgets/SearchInput";
import { TabBar } from "#app/widgets/TabBar";
import { useMediaQuery } from "#app/widgets/useMediaQuery";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import type { ServiceOrder, ServiceOrderId } from "#core/db/records/serviceOrder";
import {
  countServiceOrders,
  filterServiceOrders,
  type ServiceOrderFilter,
  serviceFilterStatuses,
  serviceOrderFilterLabels,
} from "../lists/serviceListRules";
import { normalizeServiceSettings } from "../orders/serviceSettingsRules";
import { useServiceActor } from "../useServiceActor";
import { useStoredOrders } from "../useStoredOrders";
import { OrderColumns } from "./OrderColumns";
import { OrderGrid } from "./OrderGrid";
import styles from "./ServiceOrderBoard.module.css";

interface ServiceOrderBoardProps {
  onBack: () => void;
  /** Missing for whoever may not change them. */
  onSettings?: (() => void) | undefined;
  onSummary: () => void;
  onNew: () => void;
  onOpen: (orderId: ServiceOrderId) => void;
}

const filters = Object.keys(serviceOrderFilterLabels) as readonly ServiceOrderFilter[];
const tabs = [
  { id: "ALL", label: "Tablero" },
  { id: "CLOSED", label: "Cerradas" },
] as const;

/** Every device in the workshop, by how far its repair is. */
export function ServiceOrderBoard(props: ServiceOrderBoardProps) {
  const { onBack, onSettings, onSummary, onNew, onOpen } = props;
  const { store, isReadOnly } = useSession();
  const [filter, setFilter] = useState<ServiceOrderFilter>("ALL");
  const [query, setQuery] = useState("");
  const search = useDeferredValue(query);
  const isWide = useMediaQuery("(min-width: 1024px)");
  const now = useMinuteClock().toISOString();
  const settings = normalizeServiceSettings(store?.serviceSettings);
  const { open, closed, closedCount, error } = useBoardOrders(filter === "CLOSED");

  const listed = filter === "CLOSED" ? closed : open;
  const shown = listed && filterServiceOrders(listed, filter, search);
  const counts = countServiceOrders(open ?? [], now);
  const cards = { now, settings, onOpen };

  /** How many orders a filter would show; the closed ones are only searched once they are opened. */
  function countOf(one: ServiceOrderFilter): number | undefined {
    const orders = one === "CLOSED" ? closed : open;
    if (orders) return filterServiceOrders(orders, one, search).length;
    return search.trim() ? undefined : closedCount;
  }

  return (
    <PageContainer>
      <PageHeader
        title="Servicio técnico"
        onBack={onBack}
        badge={isReadOnly && "Solo lectura"}
        actions={
          <>
            <ActionButton
              label="Resumen"
              icon={ChartColumn}
              variant="secondary"
              onClick={onSummary}
            />
            {onSettings && (
              <ActionButton
                label="Ajustes"
                icon={Settings}
                variant="secondary"
                onClick={onSettings}
              />
            )}
            {!isReadOnly && <ActionButton label="Nueva orden" icon={Plus} onClick={onNew} />}
          </>
        }
      />
      <KpiBand isUnread={!open}>
        <KpiCard label="En taller" value={counts.workshop} />
        <KpiCard
          label="Para recoger"
          value={counts.pickup}
          variant={counts.pickup > 0 ? "success" : "default"}
        />
        <KpiCard
          label="Atrasadas"
          value={counts.overdue}
          variant={counts.overdue > 0 ? "danger" : "default"}
        />
      </KpiBand>
      <div className={styles.filters}>
        {isWide ? (
          <TabBar
            tabs={tabs}
            activeTab={filter === "CLOSED" ? "CLOSED" : "ALL"}
            onTabChange={setFilter}
          />
        ) : (
          <div className={styles.chips}>
            {filters.map((one) => {
              const count = countOf(one);
              const label = serviceOrderFilterLabels[one];
              return (
                <FilterChip
                  key={one}
                  label={count === undefined ? label : `${label} (${count})`}
                  isActive={one === filter}
                  onClick={() => setFilter(one)}
                />
              );
            })}
          </div>
        )}
        <SearchInput
          placeholder="Buscar por número, nombre, celular o IMEI"
          value={query}
          onChange={setQuery}
        />
      </div>
      {error && <Notice variant="danger">{error}</Notice>}
      {!shown && !error && <Loading label="Cargando órdenes..." />}
      {shown?.length === 0 && (
        <EmptyState
          icon={Wrench}
          title={
            open?.length === 0 && closedCount === 0
              ? "Aún no hay órdenes de servicio"
              : "No hay órdenes con ese filtro"
          }
          action={
            filter !== "CLOSED" &&
            search.trim() && (
              <ActionButton
                label="Buscar en Cerradas"
                variant="secondary"
                onClick={() => setFilter("CLOSED")}
              />
            )
          }
        />
      )}
      {shown &&
        (isWide && filter !== "CLOSED" ? (
          <OrderColumns orders={shown} {...cards} />
        ) : (
          <OrderGrid orders={shown} listKey={`${filter} ${search}`} {...cards} />
        ))}
    </PageContainer>
  );
}

interface BoardOrders {
  readonly open: readonly ServiceOrder[] | undefined;
  /** Read only while somebody looks at them: there are thousands. */
  readonly closed: readonly ServiceOrder[] | undefined;
  readonly closedCount: number | undefined;
  readonly error: string | null;
}

function useBoardOrders(isClosedShown: boolean): BoardOrders {
  const { scope } = useServiceActor();
  const { serviceOrders } = serviceRegistry;
  const { ALL: open, CLOSED: closed } = serviceFilterStatuses;
  const openOrders = useStoredOrders(() => serviceOrders.listOrders(scope, open), [scope.storeId]);
  const closedOrders = useStoredOrders(
    async () => (isClosedShown ? serviceOrders.listOrders(scope, closed) : undefined),
    [scope.storeId, isClosedShown],
  );
  const closedCount = useStoredOrders(
    () => serviceOrders.countOrders(scope, closed),
    [scope.storeId],
  );
  return {
    open: openOrders.data,
    closed: closedOrders.data,
    closedCount: closedCount.data,
    error: openOrders.error ?? closedOrders.error,
  };
}
