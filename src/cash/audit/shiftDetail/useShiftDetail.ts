import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { KnownShift } from "#cash/shiftTotalsRules";
import { shiftAlerts } from "./shiftAlertRules";
import { emptyShiftDetail } from "./shiftDetailRules";

/** What happened in the shift. Until it is read, the alerts are those of the shift's own counts. */
export function useShiftDetail(shift: KnownShift) {
  const answer = useLiveQuery(async () => {
    try {
      return { shift, detail: await serviceRegistry.audit.loadShiftDetail(shift) };
    } catch (error) {
      console.error("Error cargando el detalle del turno:", error);
      return { shift, detail: null };
    }
  }, [shift]);
  const current = answer?.shift === shift ? answer : undefined;
  const detail = current?.detail ?? emptyShiftDetail;
  return {
    detail,
    alerts: shiftAlerts(shift, detail),
    isLoading: !current,
    error: current?.detail === null ? "No se pudo cargar el detalle del turno." : null,
  };
}
