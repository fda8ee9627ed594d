/*
 * Loads the summaries of the stores and shows them as four totals and a list of cards. A switch
 * passes from a card's button through the navigation guard into the target state, which opens the
 * password dialog, and from there to onSwitchTenant. Totals and cards appear when the stores are
 * there and the reading hasn't failed.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FailedState } from "#app/widgets/FailedState";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Loading } from "#app/widgets/Loading";
import { guardNavigation } from "#app/widgets/navigationGuard";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { moneyText, sumSoles } from "#core/db/money/soles";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import { StoreCard } from "./StoreCard";
import styles from "./StoreManagementScreen.module.css";
import { StoreSwitchDialog } from "./StoreSwitchDialog";
import { useSalesOfAllTime, useStoreSummaries } from "./useStoreSummaries";

interface StoreManagementScreenProps {
  /**
   * Called with the chosen store's id after the password check. The dialog awaits the promise
   * before it closes itself, and a rejection skips that closing.
   */
  onSwitchTenant: (storeId: TenantId) => Promise<void>;
  /** Absent for whoever only looks. */
  onOpenAddStore: (() => void) | undefined;
  onBackToApps: () => void;
}

/** Every store of the business, how its day goes, and the way into it. */
export function StoreManagementScreen(props: StoreManagementScreenProps) {
  const { onSwitchTenant, onOpenAddStore, onBackToApps } = props;
  const { isReadOnly } = useSession();
  const { stores, hasFailed, retry } = useStoreSummaries();
  // Read apart from the summaries, so the cards needn't wait for a long history. It is null while
  // the sum is still running, which the figure shows as "Sumando...". The empty list stands in
  // until the stores are loaded, because a hook has to be called on each render.
  const salesOfAllTime = useSalesOfAllTime(stores ?? []);
  // The store waiting for confirmation; null means that no dialog is shown. It is set inside the
  // callback given to guardNavigation, so the guard decides whether the dialog opens.
  const [target, setTarget] = useState<Tenant | null>(null);
  // Zero while nothing is loaded. The badge therefore tests stores first, or it would announce "0
  // tiendas" during loading.
  const count = stores?.length ?? 0;
  // Adds up the counts per store, not distinct articles: a catalogue of 45 products copied to one
  // branch makes 90.
  const products = (stores ?? []).reduce((sum, { productCount }) => sum + productCount, 0);

  return (
    <PageContainer>
      <PageHeader
        title="Administración de tiendas"
        onBack={onBackToApps}
        badge={stores && !hasFailed && `${count} ${count === 1 ? "tienda" : "tiendas"}`}
        isReadOnly={isReadOnly}
        actions={
          onOpenAddStore && (
            <ActionButton label="Agregar nueva tienda" icon={Plus} onClick={onOpenAddStore} />
          )
        }
      />
      {hasFailed && (
        <FailedState
          title="No se pudo leer la lista de tiendas"
          description="Tus tiendas siguen guardadas. Si vuelve a fallar, cierra Zelto y ábrelo otra vez."
          onAction={retry}
        />
      )}
      {!stores && <Loading label="Cargando tiendas..." />}
      {stores && !hasFailed && (
        <>
          <KpiBand>
            <KpiCard
              label="Red de Sucursales"
              value={`${count} sedes`}
              detail="Tiendas conectadas"
            />
            <KpiCard
              label="Ventas Totales Hoy"
              value={moneyText(sumSoles(stores.map(({ salesToday }) => salesToday)))}
              detail="Ingresos del dia consolidado"
            />
            <KpiCard
              label="Ventas Globales"
              value={salesOfAllTime === null ? "Sumando..." : moneyText(salesOfAllTime)}
              detail="Historico de facturacion"
            />
            <KpiCard
              label="Catalogos Activos"
              value={`${products} items`}
              detail="Articulos en la red"
            />
          </KpiBand>
          <section>
            <h2 className={styles.heading}>Sucursales registradas</h2>
            <ul className={styles.cards}>
              {stores.map((summary) => (
                <li key={summary.tenant.id}>
                  <StoreCard
                    summary={summary}
                    onSwitch={() => guardNavigation(() => setTarget(summary.tenant), "WORKPLACE")}
                  />
                </li>
              ))}
            </ul>
          </section>
        </>
      )}
      {target && (
        <StoreSwitchDialog
          target={target}
          onConfirmed={() => onSwitchTenant(target.id)}
          onClose={() => setTarget(null)}
        />
      )}
    </PageContainer>
  );
}
