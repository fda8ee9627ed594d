import { ListChecks, Volume2, VolumeX } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { FilterChip } from "#app/widgets/FilterChip";
import type { Station, StationId } from "#core/db/records/salon";
import styles from "./DisplayToolbar.module.css";
import type { TextSize, useKdsPreferences } from "./useKdsPreferences";
import type { useKitchenAlerts } from "./useKitchenAlerts";

interface DisplayToolbarProps {
  kitchens: readonly Station[];
  stationId: StationId | null;
  preferences: ReturnType<typeof useKdsPreferences>;
  alerts: ReturnType<typeof useKitchenAlerts>;
  isSummaryShown: boolean;
  onToggleSummary: () => void;
}

const sizeLabels: Readonly<Record<TextSize, string>> = { NORMAL: "Normal", LARGE: "Grande" };

/** Which kitchen stands here, and how it likes to read and hear. */
export function DisplayToolbar(props: DisplayToolbarProps) {
  const { kitchens, stationId, preferences, alerts, isSummaryShown } = props;
  const { isSoundOn, size } = preferences;

  function toggleSound() {
    preferences.setIsSoundOn(!isSoundOn);
    if (!isSoundOn) alerts.activate();
  }

  return (
    <div className={styles.toolbar}>
      {kitchens.length > 1 && (
        <fieldset aria-label="Estación que se muestra" className={styles.chips}>
          <FilterChip
            label="Todas"
            isActive={stationId === null}
            onClick={() => preferences.setStationId(null)}
          />
          {kitchens.map(({ id, name }) => (
            <FilterChip
              key={id}
              label={name}
              isActive={stationId === id}
              onClick={() => preferences.setStationId(id)}
            />
          ))}
        </fieldset>
      )}
      <div className={styles.settings}>
        {alerts.needsTap && (
          <ActionButton label="Toca para activar el sonido" onClick={alerts.activate} />
        )}
        <fieldset aria-label="Tamaño de letra" className={styles.chips}>
          {(["NORMAL", "LARGE"] as const).map((one) => (
            <FilterChip
              key={one}
              label={sizeLabels[one]}
              isActive={size === one}
              onClick={() => preferences.setSize(one)}
            />
          ))}
        </fieldset>
        <ActionButton
          variant="secondary"
          icon={isSoundOn ? Volume2 : VolumeX}
          label={isSoundOn ? "Sonido: encendido" : "Sonido: apagado"}
          onClick={toggleSound}
        />
        <ActionButton
          variant="secondary"
          icon={ListChecks}
          label={isSummaryShown ? "Ocultar resumen" : "Resumen"}
          onClick={props.onToggleSummary}
        />
      </div>
    </div>
  );
}
