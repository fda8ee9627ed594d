import { moneyText } from "#core/db/money/soles";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { CashMovement, CashMovementReason } from "#core/db/records/cashShift";

interface Reason {
  readonly code: CashMovementReason;
  readonly label: string;
  readonly description: string;
}

export const cashOutReasons: readonly Reason[] = [
  {
    code: "PAGO_PROVEEDOR",
    label: "Pago a Proveedor",
    description: "Insumos, compras o mercaderia recibida en mostrador",
  },
  {
    code: "GASTO_MENOR",
    label: "Gasto Menor de Tienda",
    description: "Bolsas, utiles de aseo, compras menores",
  },
  {
    code: "RETIRO_SEGURIDAD",
    label: "Retiro por Seguridad (Caja Fuerte / Boveda)",
    description: "Envio de exceso de efectivo acumulado a custodia segura",
  },
  {
    code: "OTRO",
    label: "Otro Retiro",
    description: "Requiere justificacion obligatoria en observaciones",
  },
];

export const cashInReasons: readonly Reason[] = [
  {
    code: "CAMBIO_SENCILLO",
    label: "Ingreso de Sencillo / Cambio",
    description: "Reposicion de monedas y billetes pequenos para vuelto",
  },
  {
    code: "INGRESO_EXTRA",
    label: "Fondo Adicional / Aporte Administrativo",
    description: "Inyeccion de dinero en efectivo de la administracion",
  },
  {
    code: "DEVOLUCION_VUELTO",
    label: "Devolucion / Reintegro de Vuelto",
    description: "Sobrante de una compra o gasto devuelto a caja",
  },
  {
    code: "OTRO",
    label: "Otro Ingreso",
    description: "Requiere justificacion obligatoria en observaciones",
  },
];

/** What lists call the reason of a movement. */
export function cashMovementReasonLabel({
  type,
  reason,
}: Pick<CashMovement, "type" | "reason">): string {
  if (reason === "REPUESTO_SERVICIO") return "Repuesto de servicio tecnico";
  if (reason === "VUELTO_DOLARES") return "Vuelto de dólares";
  const reasons = type === "IN" ? cashInReasons : cashOutReasons;
  return reasons.find(({ code }) => code === reason)?.label ?? reason;
}

/** S/ 12.50, or $ 10.00 where dollars moved. */
export const movedText = ({
  amount,
  amountUSD,
}: Pick<CashMovement, "amount" | "amountUSD">): string =>
  amountUSD ? moneyText(amountUSD, "$") : moneyText(amount);

/** The same of a withdrawal that waits for a yes. */
export const withdrawnText = ({ amount, amountUSD = 0 }: ApprovalRequest["payload"]): string =>
  movedText({ amount: Number(amount), amountUSD: Number(amountUSD) });

/** Must the cashier write down what it was for? */
export const needsDetail = (reason: CashMovementReason): boolean =>
  reason === "OTRO" || reason === "PAGO_PROVEEDOR";
