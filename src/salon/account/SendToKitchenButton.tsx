import { ChefHat } from "lucide-react";
import { useLayoutEffect } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { showsAnotherView } from "#app/widgets/strayPresses";
import type { KitchenOrder } from "./useKitchenOrder";

/** There as long as something waits to be sent. */
export function SendToKitchenButton({ kitchen }: { kitchen: KitchenOrder }) {
  const { isReadOnly } = useSession();
  const { waiting } = kitchen;
  const isThere = waiting.length > 0;

  // Where it was, "Reimprimir comanda" comes next.
  useLayoutEffect(() => (isThere ? showsAnotherView : undefined), [isThere]);

  if (!isThere) return null;
  return (
    <ActionButton
      label={`Enviar a cocina (${waiting.length})`}
      icon={ChefHat}
      size="lg"
      disabled={isReadOnly}
      isBusy={kitchen.isSending}
      onClick={kitchen.send}
    />
  );
}
