/*
 * Lets the user choose how orders reach the kitchen, and stores the choice as a patch to the
 * store's settings. The shown value is read from the session's store and not kept here, so it
 * moves when that store changes.
 */
import { useSession } from "#app/session";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { useAction } from "#app/widgets/useAction";
import {
  type KitchenDelivery,
  kitchenDeliveryMode,
  kitchenDeliveryOptions,
  kitchenDeliveryPatch,
} from "./kitchenDeliveryRules";

interface KitchenDeliveryChooserProps {
  /** Changes these two settings of the store. */
  onSaveTenant: (changes: ReturnType<typeof kitchenDeliveryPatch>) => Promise<void>;
}

const title = "Cómo llega el pedido a cocina";

export function KitchenDeliveryChooser({ onSaveTenant }: KitchenDeliveryChooserProps) {
  const { store } = useSession();
  const current = kitchenDeliveryMode(store);
  const choose = useAction(async (mode: KitchenDelivery) => {
    // Choosing the current mode again saves nothing. A rejected save ends up in the notice below
    // the field.
    if (mode !== current) await onSaveTenant(kitchenDeliveryPatch(mode));
  }, "No se pudo guardar el cambio");
  return (
    <SectionCard>
      <ChoiceField
        label={title}
        options={kitchenDeliveryOptions}
        value={current}
        onChange={(mode) => void choose.run(mode)}
        disabled={choose.isRunning}
      />
      {choose.error && <Notice variant="danger">{choose.error}</Notice>}
    </SectionCard>
  );
}
