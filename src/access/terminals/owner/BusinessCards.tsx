/*
 * Shows the businesses as cards with their device counts and lets one be chosen as filter. Root
 * businesses are cards and their branches are chips beneath them; two more chips stand for all
 * devices and for those without a business. The choice is held by the parent: a press calls
 * onChoose, and the new chosen value comes back to mark the card or chip.
 */
import { storeCardName } from "#admin/stores/storeScopeRules";
import { FilterChip } from "#app/widgets/FilterChip";
import { KpiCard } from "#app/widgets/KpiCard";
import { SectionCard } from "#app/widgets/SectionCard";
import { useLongList } from "#app/widgets/useLongList";
import type { Tenant } from "#core/db/records/tenant";
import type { Terminal } from "../cajaRules";
import styles from "./BusinessCards.module.css";
import {
  type BusinessFilter,
  businessesOf,
  businessTypeLabel,
  countStatus,
  devicesOf,
} from "./businessDeviceRules";

interface BusinessCardsProps {
  devices: readonly Terminal[];
  tenants: readonly Tenant[];
  /**
   * Null means all devices and "UNASSIGNED" those without a business; otherwise it is the id of a
   * root or a branch.
   */
  chosen: BusinessFilter;
  onChoose: (business: BusinessFilter) => void;
}

/** The businesses with how many devices each has, to choose one. */
export function BusinessCards({ devices, tenants, chosen, onChoose }: BusinessCardsProps) {
  // Only part of a long list may be drawn; end is rendered after the visible items, inside the
  // same list.
  const { visibleItems, end } = useLongList(businessesOf(tenants), "");
  // The chip for these appears only above zero, so it goes away once each device has a business.
  const unassigned = devicesOf("UNASSIGNED", devices, tenants).length;
  // One builder for the general filters and the branches, so that they are marked and pressed
  // alike. The label, which includes the count, also serves as the React key.
  const chip = (label: string, business: BusinessFilter) => (
    <FilterChip
      key={label}
      label={label}
      isActive={chosen === business}
      onClick={() => onChoose(business)}
    />
  );

  return (
    <section aria-label="Acceso y control por negocio">
      <SectionCard
        title="Negocios"
        subtitle={`${countStatus(devices, "APPROVED")} activos · ${countStatus(devices, "PENDING")} pendientes`}
        actions={
          <>
            {chip(`Todos · ${devices.length} equipos`, null)}
            {unassigned > 0 && chip(`Sin negocio · ${unassigned}`, "UNASSIGNED")}
          </>
        }
      >
        <ul className={styles.businesses}>
          {visibleItems.map(({ root, branches }) => {
            // Counted from all devices, not from the chosen ones, so the figures on the cards stay
            // the same whichever filter is on. With three devices, two of them approved, the
            // detail reads "3 equipos · 2 con acceso".
            const own = devicesOf(root.id, devices, tenants);
            return (
              <li key={root.id} className={styles.business} data-chosen={chosen === root.id}>
                <KpiCard
                  label={businessTypeLabel(root)}
                  value={root.tradeName || root.businessName}
                  detail={`${countText(own.length)} · ${countStatus(own, "APPROVED")} con acceso`}
                  onClick={() => onChoose(root.id)}
                />
                {branches.length > 0 && (
                  <div className={styles.branches}>
                    {branches.map((branch) => {
                      const name = storeCardName(branch);
                      // Uses the same devicesOf as the card of the root, with the branch's id in
                      // place of the root's.
                      const count = devicesOf(branch.id, devices, tenants).length;
                      return chip(`${name} · ${count}`, branch.id);
                    })}
                  </div>
                )}
              </li>
            );
          })}
          {end}
        </ul>
      </SectionCard>
    </section>
  );
}

/**
 * Only exactly one takes the singular; zero gives "0 equipos".
 */
const countText = (count: number): string => (count === 1 ? "1 equipo" : `${count} equipos`);
