/*
 * Lets the store decide whether the till may sell products whose stock is at zero or below. The
 * stored policy is shown through negativeStockPolicyOf; a pick goes through ConfirmedChoice, which
 * asks for the password, and then to the save from usePolicySave. That hook's saved mark and error
 * go to the card around it.
 */
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { type NegativeStockPolicy, negativeStockPolicyOf } from "#stock/negativeStockRules";
import { ConfirmedChoice, type ConfirmedOption } from "../ConfirmedChoice";
import { PolicyCard } from "./PolicyCard";
import styles from "./StockPolicySection.module.css";
import { usePolicySave } from "./usePolicySave";

/** Whether the till sells what the system says isn't there. */
export function StockPolicySection({ onSaved }: { onSaved: () => Promise<void> }) {
  const { user, storeId, store, isReadOnly } = useSession();
  // The user is passed along with the store and the new policy. onSaved runs only after this write
  // has succeeded.
  const policy = usePolicySave(
    (value: NegativeStockPolicy) => serviceRegistry.approvals.saveStockPolicy(storeId, value, user),
    onSaved,
  );
  // Spreading policy gives the card isSaved and error. The save function comes along too, but
  // PolicyCard does not read it; it is used through onChoose.
  return (
    <PolicyCard title="Inventario" {...policy}>
      <ConfirmedChoice
        label="Venta con stock en cero o negativo"
        level="PASSWORD"
        options={stockPolicyOptions}
        value={negativeStockPolicyOf(store)}
        disabled={isReadOnly}
        onChoose={policy.save}
      />
    </PolicyCard>
  );
}

/**
 * Shown as a list before blocking is confirmed. Each text is also the React key of its item, so no
 * two may be the same.
 */
const stockBlockWarnings = [
  "Debes ingresar la factura de compra apenas llegue la mercadería. Mientras no esté ingresada, el producto no se podrá vender aunque esté en el almacén.",
  "O bien no repongas esos productos en la tienda hasta que su factura esté ingresada.",
  "Una venta puede quedar detenida en caja por un saldo desactualizado.",
];

/**
 * Only BLOCK has details, because it can stop a sale at the till: with a stock of 0 it refuses,
 * where ALLOW sells and goes below zero. The label of ALLOW is an element rather than text, to
 * carry its badge, so its question repeats the name as a plain title.
 */
const stockPolicyOptions: readonly ConfirmedOption<NegativeStockPolicy>[] = [
  {
    value: "ALLOW",
    label: (
      <span className={styles.recommended}>
        Permitir montos en negativo
        <StatusBadge dot={false}>Recomendado</StatusBadge>
      </span>
    ),
    detail:
      "Se puede vender aunque el sistema marque 0. Al ingresar la factura el stock se corrige solo.",
    question: {
      title: "Permitir montos en negativo",
      summary:
        "La caja volverá a vender aunque el sistema marque 0. Al ingresar la factura de compra el stock se corrige solo.",
      confirmLabel: "Sí, permitir negativos",
    },
  },
  {
    value: "BLOCK",
    label: "No permitir montos en negativo",
    detail: "El POS no deja vender un producto si el sistema marca 0.",
    question: {
      title: "No permitir montos en negativo",
      summary:
        "Con esta opción el sistema no deja vender un producto cuando su stock es 0 o menos. Antes de activarla ten en cuenta:",
      details: (
        <>
          <ul className={styles.warnings}>
            {stockBlockWarnings.map((warning) => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
          <p className={styles.benefit}>
            Obliga a ingresar las facturas a tiempo y mantiene el inventario exacto, sin saldos por
            corregir después.
          </p>
          <p>Puedes volver a permitir los montos en negativo cuando quieras.</p>
        </>
      ),
      confirmLabel: "Sí, no permitir negativos",
    },
  },
];
