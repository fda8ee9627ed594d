/*
 * Shows a blocking choice when the backend reports that this till was also opened on another
 * computer. An effect asks again when the device's status or checkedAt changes, and the answer
 * decides whether the panel is rendered at all. One button keeps the till here and hides the
 * panel; the other hands over to becomeNewTill, whose error text appears inside the panel.
 */
import { useEffect, useState } from "react";
import { readNativeStart } from "#app/host/nativeIdentity";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { isOpenedElsewhere } from "#core/device/deviceStart";
import type { DeviceState } from "#core/device/deviceState";
import { AlertPanel } from "../layout/AlertPanel";
import { becomeNewTill } from "./becomeNewTill";

/** Two computers with the same till would give the same numbers to different sales: this one asks what it is. */
export function OpenedElsewhereDialog({ device }: { device: DeviceState }) {
  const { status, checkedAt, tenantId } = device;
  const [isElsewhere, setIsElsewhere] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever the backend has told of this device, it is asked again.
  useEffect(() => {
    if (status !== "APPROVED") return setIsElsewhere(false);
    let isOver = false;
    void isOpenedElsewhere().then((answer) => {
      // A null answer leaves the panel as it was, so a failed question neither opens nor closes
      // it. An answer that arrives after the cleanup is dropped, or it could overwrite that of a
      // newer question.
      if (answer !== null && !isOver) setIsElsewhere(answer);
    });
    return () => {
      isOver = true;
    };
  }, [status, checkedAt]);

  const stay = useAction(async () => {
    await readNativeStart(true);
    setIsElsewhere(false);
    await isOpenedElsewhere(); // the other one hears of it sooner
  });
  // Nothing closes the panel here: on success becomeNewTill reloads the page.
  const change = useAction(() => becomeNewTill(tenantId, serviceRegistry.sunatLoop.notify));

  if (!isElsewhere) return null;
  return (
    <AlertPanel title="Esta caja se abrió en otra computadora">
      <p>
        Si las dos venden, dan los mismos números a ventas distintas. Sigue solo en una, o usa esta
        como caja nueva: envía lo que falta y pide acceso a un administrador.
      </p>
      {change.error && <Notice variant="danger">{change.error}</Notice>}
      <ActionButton
        label="Seguir en esta"
        size="lg"
        disabled={change.isRunning}
        onClick={() => void stay.run()}
      />
      <ActionButton
        label="Usar como caja nueva"
        variant="secondary"
        size="lg"
        isBusy={change.isRunning}
        onClick={() => void change.run()}
      />
    </AlertPanel>
  );
}
