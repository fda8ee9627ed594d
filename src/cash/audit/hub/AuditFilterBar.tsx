import { X } from "lucide-react";
import { listedStoreName } from "#app/widgets/displayNameRules";
import { SearchInput } from "#app/widgets/SearchInput";
import { type Option, SelectField } from "#app/widgets/SelectField";
import type { TenantId } from "#core/db/records/ids";
import styles from "./AuditFilterBar.module.css";
import type { AuditPeriod, AuditSectionId } from "./auditFilterRules";
import { auditSections } from "./auditSections";
import type { AuditHubData } from "./useAuditHubData";

const periods: readonly Option<AuditPeriod>[] = [
  { value: "ALL", label: "Todo el histórico" },
  { value: "TODAY", label: "Solo hoy" },
  { value: "WEEK", label: "Últimos 7 días" },
  { value: "MONTH", label: "Últimos 30 días" },
];

interface AuditFilterBarProps {
  hub: AuditHubData;
  section: AuditSectionId;
}

/** Where somebody is in the audit, and which of its records are listed. */
export function AuditFilterBar({ hub, section }: AuditFilterBarProps) {
  const { allStores, cajaFilterName } = hub;
  const stores: readonly Option<TenantId | "ALL">[] = [
    { value: "ALL", label: "Todas las tiendas" },
    ...allStores.map((store) => ({ value: store.id, label: listedStoreName(store, allStores) })),
  ];
  return (
    <div className={styles.bar}>
      <nav aria-label="Auditoría" className={styles.path}>
        <button type="button" onClick={() => hub.setActiveSection("OVERVIEW")}>
          Areas de auditoria
        </button>
        <span aria-hidden>/</span>
        <strong aria-current="page">{auditSections[section].title}</strong>
      </nav>
      <div className={styles.filters}>
        <SearchInput
          value={hub.searchQuery}
          onChange={hub.setSearchQuery}
          placeholder="Buscar en registros..."
          className={styles.search}
        />
        {allStores.length > 1 && (
          <SelectField
            label="Tienda"
            isLabelHidden
            options={stores}
            value={hub.selectedStoreId}
            onChange={hub.setSelectedStoreId}
          />
        )}
        {cajaFilterName !== undefined && (
          <button
            type="button"
            aria-label={`Quitar filtro de ${cajaFilterName}`}
            className={styles.till}
            onClick={hub.clearCajaFilter}
          >
            Caja: {cajaFilterName}
            <X size={16} />
          </button>
        )}
        <SelectField
          label="Período"
          isLabelHidden
          options={periods}
          value={hub.dateFilter}
          onChange={hub.setDateFilter}
        />
      </div>
    </div>
  );
}
