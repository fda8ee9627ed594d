/*
 * Lays out the count that is under way: notices first, then the scan bar, the filters, the list
 * and, unless the session is read-only, the actions. It keeps no state of its own: the parts below
 * get the same inventory object and read and change the count through it. The form factor decides
 * only which list component is drawn.
 */
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { useSession } from "#app/session";
import { useOtherTills } from "#app/sync/useOtherTills";
import { useFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { CountActions } from "./CountActions";
import { CountFilters } from "./CountFilters";
import { CountTable } from "./CountTable";
import { countScopeTitle } from "./countScopeRules";
import { CountScanBar } from "./entry/CountScanBar";
import { PhoneCountList } from "./PhoneCountList";
import type { PhysicalInventory } from "./usePhysicalInventory";

/** The count that is under way: find a product, say how many there are, explain what differs. */
export function ActiveCountPanel({ inventory }: { inventory: PhysicalInventory }) {
  const { isReadOnly } = useSession();
  const { formFactor } = useFormFactor();
  const List = formFactor === "PHONE" ? PhoneCountList : CountTable;
  // Read over a quantity, a code would become one: it looks for its product instead.
  useTillKeyboard({ onScan: inventory.setSearchQuery, remember: inventory.count.remember });
  // While finalize runs, inert takes focus and clicks away from the list, so no quantity or reason
  // changes under it.
  return (
    <>
      <CountNotices inventory={inventory} />
      <CountScanBar inventory={inventory} />
      <CountFilters inventory={inventory} />
      <div inert={inventory.finalize.isRunning}>
        <List inventory={inventory} />
      </div>
      {!isReadOnly && <CountActions inventory={inventory} />}
    </>
  );
}

/**
 * The notices don't exclude each other: a count of one brand, offline and unable to save, shows
 * three. The product number comes from items, not filteredItems, so narrowing the list leaves it
 * as it is.
 */
function CountNotices({ inventory }: { inventory: PhysicalInventory }) {
  const isOnline = useOtherTills(useSession().storeId);
  const { scope, items, isLosing } = inventory;
  return (
    <>
      {scope.kind !== "ALL" && (
        <Notice>
          {countScopeTitle(scope)}: {items.length} productos. Al finalizar solo se ajustan estos.
        </Notice>
      )}
      {!isOnline && (
        <Notice variant="warning">
          Sin conexión: lo que otras cajas vendieron y todavía no enviaron aparece aquí como
          faltante.
        </Notice>
      )}
      {isLosing && (
        <Notice variant="danger">
          Este equipo no pudo guardar el conteo: finalízalo antes de salir de esta pantalla.
        </Notice>
      )}
    </>
  );
}
