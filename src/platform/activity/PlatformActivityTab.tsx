import { RefreshCw } from "lucide-react";
import { useMemo, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import { TextField } from "#app/widgets/TextField";
import { ChipGroup } from "../health/ChipGroup";
import styles from "../health/filters.module.css";
import { AuditEntryList } from "./AuditEntryList";
import {
  type ActivityPeriod,
  activityPeriodBounds,
  activityPeriodLabels,
  auditTypeFilters,
  type DayRange,
} from "./activityRules";
import { useAuditPage } from "./useAuditPage";

type TypeFilter = (typeof auditTypeFilters)[number]["id"];
const typeLabels = Object.fromEntries(
  auditTypeFilters.map(({ id, label }) => [id, label]),
) as Readonly<Record<TypeFilter, string>>;

/** Everything that happened on the platform. */
export function PlatformActivityTab() {
  const [search, setSearch] = useState("");
  const [type, setType] = useState<TypeFilter>("ALL");
  const [period, setPeriod] = useState<ActivityPeriod>("ALL");
  const [range, setRange] = useState<DayRange>({ from: "", to: "" });
  const bounds = useMemo(() => activityPeriodBounds(period, Date.now(), range), [period, range]);
  const actions = auditTypeFilters.find(({ id }) => id === type)?.actions ?? [];
  const { entries, isLoading, error, hasMore, loadMore, reload } = useAuditPage({
    bounds,
    actions,
    search,
  });

  return (
    <SectionCard
      title="Actividad de la plataforma"
      actions={
        <ActionButton
          label="Actualizar"
          icon={RefreshCw}
          size="sm"
          variant="secondary"
          disabled={isLoading}
          onClick={reload}
        />
      }
    >
      <div className={styles.filters}>
        <SearchInput
          value={search}
          onChange={setSearch}
          placeholder="Buscar por negocio o usuario"
        />
        <ChipGroup label="Tipo" labels={typeLabels} value={type} onChange={setType} />
        <ChipGroup
          label="Periodo"
          labels={activityPeriodLabels}
          value={period}
          onChange={setPeriod}
        />
        {period === "RANGE" && (
          <div className={styles.range}>
            <TextField
              label="Desde"
              type="date"
              value={range.from}
              onChange={(from) => setRange({ ...range, from })}
            />
            <span>a</span>
            <TextField
              label="Hasta"
              type="date"
              value={range.to}
              onChange={(to) => setRange({ ...range, to })}
            />
          </div>
        )}
      </div>
      {error && <Notice variant="danger">{`No se pudo leer la actividad: ${error}`}</Notice>}
      {isLoading && entries.length === 0 ? (
        <Loading label="Cargando actividad..." />
      ) : (
        <AuditEntryList entries={entries} />
      )}
      {hasMore && (
        <div className={styles.more}>
          <ActionButton
            label={isLoading ? "Cargando..." : "Ver mas"}
            variant="secondary"
            disabled={isLoading}
            onClick={loadMore}
          />
        </div>
      )}
    </SectionCard>
  );
}
