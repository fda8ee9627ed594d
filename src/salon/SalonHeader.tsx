import { ChefHat, ClipboardList, Settings2, ShoppingBag } from "lucide-react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu, type MenuItem } from "#app/widgets/ActionMenu";
import { useFormFactor } from "#app/widgets/formFactor";
import { PageHeader } from "#app/widgets/PageHeader";
import { kitchenDeliveryMode } from "./config/kitchenDeliveryRules";
import type { ConfigPage } from "./config/MenuConfigPages";
import styles from "./SalonHeader.module.css";
import type { WaiterSession } from "./waiters/useWaiterSession";
import { WaiterChip } from "./waiters/WaiterChip";

interface SalonHeaderProps {
  session: WaiterSession;
  hasFloor: boolean;
  areOrdersShown: boolean;
  onToggleOrders: () => void;
  onShowKitchen: () => void;
  /** Absent for whoever may not configure the salon. */
  onConfigure: ((page: ConfigPage) => void) | undefined;
  onNewCounterOrder: () => void;
  onBack: () => void;
}

const configPages: readonly { page: ConfigPage; label: string; hint: string }[] = [
  { page: "MENU", label: "Carta", hint: "Platos, precios, tamaños y combos" },
  { page: "PLAN", label: "Mesas y plano", hint: "Zonas, mesas, sillas y decoración" },
  {
    page: "STATIONS",
    label: "Cocinas e impresoras",
    hint: "Dónde se prepara cada categoría",
  },
  {
    page: "OPTIONS",
    label: "Opciones de platos",
    hint: "Preguntas al pedir: término, extras",
  },
];

/** What is done in the salon besides serving tables. On a phone the rarer things stand behind one button. */
export function SalonHeader(props: SalonHeaderProps) {
  const { session, areOrdersShown, onShowKitchen, onConfigure } = props;
  const { user, store, isReadOnly } = useSession();
  const { formFactor } = useFormFactor();
  const isPhone = formFactor === "PHONE";

  const kitchen = { label: "Pantalla de cocina", icon: ChefHat };
  const hasKitchen = kitchenDeliveryMode(store) === "SCREEN";
  const configuration = onConfigure
    ? configPages.map(
        ({ page, ...item }): MenuItem => ({
          ...item,
          onSelect: () => onConfigure(page),
        }),
      )
    : [];
  const rarer = [
    ...(hasKitchen ? [{ ...kitchen, onSelect: onShowKitchen }] : []),
    ...configuration,
  ];

  return (
    <PageHeader
      title="Salón"
      backLabel="Volver al inicio"
      onBack={props.onBack}
      badge={isReadOnly && "Solo lectura"}
      actions={
        <>
          <WaiterChip session={session} isLocked={isPhone && user.role === "WAITER"} />
          {hasKitchen && !isPhone && (
            <ActionButton {...kitchen} variant="secondary" onClick={onShowKitchen} />
          )}
          {props.hasFloor && (
            <ActionButton
              variant={areOrdersShown ? "primary" : "secondary"}
              label="Pedidos"
              icon={ClipboardList}
              aria-pressed={areOrdersShown}
              onClick={props.onToggleOrders}
            />
          )}
          {configuration.length > 0 && !isPhone && (
            <ActionMenu label="Configurar" icon={Settings2} showsLabel items={configuration} />
          )}
          {!isReadOnly && (
            <ActionButton
              label="Para llevar o mostrador"
              icon={ShoppingBag}
              className={styles.main}
              onClick={props.onNewCounterOrder}
            />
          )}
          {rarer.length > 0 && isPhone && (
            <ActionMenu label="Más opciones del salón" items={rarer} />
          )}
        </>
      }
    />
  );
}
