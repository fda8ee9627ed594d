import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ConfirmedChoice, type ConfirmedOption } from "../ConfirmedChoice";
import { PolicyCard } from "./PolicyCard";
import { usePolicySave } from "./usePolicySave";

type Currencies = "SOLES" | "SOLES_AND_DOLLARS";

/** Whether the till takes dollars, too. */
export function DualCurrencySection({ onSaved }: { onSaved: () => Promise<void> }) {
  const { user, storeId, store, isReadOnly } = useSession();
  const policy = usePolicySave(
    (value: Currencies) =>
      serviceRegistry.approvals.saveDualCurrency(storeId, value === "SOLES_AND_DOLLARS", user),
    onSaved,
  );
  return (
    <PolicyCard title="Caja en dólares" {...policy}>
      <ConfirmedChoice
        label="Monedas con las que trabaja esta tienda"
        groupName="Monedas de la caja"
        level="PASSWORD"
        options={dualCurrencyOptions}
        value={store?.enableDualCurrency === true ? "SOLES_AND_DOLLARS" : "SOLES"}
        disabled={isReadOnly}
        onChoose={policy.save}
      />
    </PolicyCard>
  );
}

const dualCurrencyOptions: readonly ConfirmedOption<Currencies>[] = [
  {
    value: "SOLES",
    label: "Solo soles",
    detail: "La caja cobra, da vuelto y cierra únicamente en soles. No se muestra nada de dólares.",
    question: {
      title: "Trabajar solo en soles",
      summary:
        "Se ocultará todo lo de dólares en la caja, los productos y el cierre de turno. Los cierres anteriores no cambian.",
      confirmLabel: "Sí, solo soles",
    },
  },
  {
    value: "SOLES_AND_DOLLARS",
    label: "Soles y dólares",
    detail:
      "Permite cobrar en dólares, poner precio en dólares a los productos y cuadrar la caja en ambas monedas.",
    question: {
      title: "Activar la caja en dólares",
      summary:
        "La caja mostrará el cobro en dólares, el precio en dólares de los productos y el cuadre en dólares al cerrar el turno.",
      confirmLabel: "Sí, activar dólares",
    },
  },
];
