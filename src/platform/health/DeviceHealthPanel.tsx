/*
 * Filters the tills of a health report and shows them a page at a time. The filter and the number
 * of rows shown are state here, and the list is worked out again on each render from them, the
 * report and the published versions. Any change of filter goes through one function, which also
 * returns to the first page.
 */
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { SearchInput } from "#app/widgets/SearchInput";
import { SelectField } from "#app/widgets/SelectField";
import type { SyncHealth } from "../syncHealthRules";
import { ChipGroup } from "./ChipGroup";
import { DeviceHealthRow } from "./DeviceHealthRow";
import styles from "./filters.module.css";
import {
  type DeviceHealthFilter,
  deviceHealthStatus,
  deviceStatusLabels,
  everyDevice,
  filterDeviceHealth,
  healthBusinesses,
  reportDayLabels,
  versionFilterLabels,
} from "./healthFilterRules";
import { usePublishedVersions } from "./usePlatformHealth";

const pageSize = 12;
/**
 * Stands for "no business chosen" in the select. The filter itself keeps null for it, so the value
 * is translated in both directions.
 */
const allBusinesses = "ALL";

/** The tills with what they last told, those in trouble first. */
export function DeviceHealthPanel({ health }: { health: SyncHealth }) {
  const { devices, openAlerts } = health;
  const published = usePublishedVersions();
  const [filter, setFilter] = useState(everyDevice);
  const [shownCount, setShownCount] = useState(pageSize);
  // One instant for the filter and for the rows, so that both judge the age of a report alike
  // within a render.
  const now = Date.now();
  // This return has to stay below the hooks, because React needs them called in the same order on
  // every render.
  if (devices.length === 0) return <p>Ninguna caja ha informado todavia.</p>;

  // Takes only the fields that change. The page is reset because a count grown by "Ver mas"
  // belongs to the previous result.
  const change = (changes: Partial<DeviceHealthFilter>) => {
    setFilter({ ...filter, ...changes });
    setShownCount(pageSize);
  };
  const found = filterDeviceHealth(devices, openAlerts, filter, published, now);
  // Counts over all devices, not over `found`, so the numbers on the chips stay the same while the
  // user searches or picks a business.
  const countOf = (status: string) =>
    devices.filter((device) => deviceHealthStatus(device, openAlerts) === status).length;
  // With 30 found and 12 shown, 18 are left. It goes negative when fewer than a page are found,
  // hence the test for more than 0 before the button is drawn.
  const left = found.length - shownCount;

  return (
    <>
      <div className={styles.filters}>
        <SearchInput
          value={filter.search}
          onChange={(search) => change({ search })}
          placeholder="Buscar caja o negocio"
        />
        <SelectField
          label="Negocio"
          options={[
            { value: allBusinesses, label: "Todos los negocios" },
            ...healthBusinesses(devices),
          ]}
          value={filter.tenantId ?? allBusinesses}
          onChange={(id) => change({ tenantId: id === allBusinesses ? null : id })}
        />
        <ChipGroup
          label="Estado"
          labels={deviceStatusLabels}
          value={filter.status}
          onChange={(status) => change({ status })}
          counts={{
            ALL: devices.length,
            ALERT: countOf("ALERT"),
            OK: countOf("OK"),
            NO_REPORT: countOf("NO_REPORT"),
          }}
        />
        <ChipGroup
          label="Ultimo informe"
          labels={reportDayLabels}
          value={filter.report}
          onChange={(report) => change({ report })}
        />
        <ChipGroup
          label="Version"
          labels={versionFilterLabels}
          value={filter.version}
          onChange={(version) => change({ version })}
        />
      </div>
      {found.length === 0 && <p>Ninguna caja coincide con los filtros.</p>}
      {found.slice(0, shownCount).map((device) => (
        <DeviceHealthRow
          key={device.terminalId}
          device={device}
          alerts={openAlerts}
          published={published}
          now={now}
        />
      ))}
      {left > 0 && (
        <div className={styles.more}>
          <ActionButton
            label={`Ver mas (${left} restantes)`}
            variant="secondary"
            onClick={() => setShownCount(shownCount + pageSize)}
          />
        </div>
      )}
    </>
  );
}
