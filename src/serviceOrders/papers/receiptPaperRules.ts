/*
 * Builds the receipt for a device that is left at the workshop, as one flat list of print blocks.
 * The main function fixes the order of the sections and spreads in what the helpers return. A
 * detail with nothing to say yields an empty list and so leaves no gap on the paper. Budget and
 * deposit are both worked out from the same order lines, while the terms come from the order and
 * the settings.
 */
import { displayDateTime } from "#core/calendar";
import { type Cents, formatMoney } from "#core/db/money/cents";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { type PrintBlock, plain, row, separator, strong } from "#documents/tickets/printBlockRules";
import { remainingForDepositCents } from "../charge/serviceDepositRules";
import { intakeStateText } from "../intake/intakeCheckRules";
import {
  isLineActive,
  isLineChargeable,
  lineGrossCents,
  serviceOrderTotals,
} from "../lines/serviceLineRules";
import { accessoriesText } from "../orders/accessoryRules";
import { givenWarrantyDays, noWarrantyText, promiseText } from "../orders/serviceDateRules";
import { deviceTypeNoun } from "../orders/serviceOrderRules";
import { type ServiceSettings, serviceConditionsText } from "../orders/serviceSettingsRules";
import { lineQuantityText } from "./deliveryPaperRules";
import {
  capitalized,
  labeledRow,
  type PaperBusiness,
  paperHead,
  signedEnd,
  titledText,
} from "./paperBlockRules";

interface ReceiptFacts {
  readonly business: PaperBusiness;
  readonly order: ServiceOrder;
  /**
   * May hold cancelled lines; budgetBlocks leaves them out itself.
   */
  readonly lines: readonly ServiceOrderLine[];
  /**
   * Source of the numbered conditions at the end.
   */
  readonly settings: ServiceSettings;
  /** Money that the customer left before. */
  readonly unappliedCents: Cents;
  /** Of the order whose warranty this one uses. */
  readonly originNumber: string | null;
}

/** What the customer takes home: the device, its state, the budget and the terms. */
export const serviceReceiptBlocks = (facts: ReceiptFacts): PrintBlock[] => {
  // The settings and the origin number are read in termsBlocks, which gets the facts whole.
  const { business, order, lines, unappliedCents } = facts;
  return [
    ...paperHead(business, "ORDEN DE SERVICIO", order.number),
    row("Recibido:", displayDateTime(order.receivedAt)),
    ...labeledRow("Cliente:", order.customerName),
    ...labeledRow("Celular:", order.customerPhone),
    separator,
    ...deviceIntakeBlocks(order),
    separator,
    ...budgetBlocks(lines),
    ...depositBlocks(lines, unappliedCents),
    separator,
    ...termsBlocks(facts),
    ...signedEnd("Firma del cliente"),
  ];
};

/**
 * An empty color or IMEI takes no row, but missing accessories print "Ninguno", so the signed
 * paper says that nothing else was handed in. With only a brand or only a model, the shared row
 * shows that one without a stray blank.
 */
function deviceIntakeBlocks(order: ServiceOrder): PrintBlock[] {
  const { type, brand, model, color, imei } = order.device;
  return [
    ...labeledRow("Equipo:", capitalized(deviceTypeNoun(type))),
    ...labeledRow("Marca y modelo:", [brand, model].filter(Boolean).join(" ")),
    ...labeledRow("Color:", color),
    ...labeledRow("IMEI o serie:", imei),
    ...titledText("Accesorios recibidos:", accessoriesText(order) || "Ninguno"),
    ...titledText("Estado al recibir:", intakeStateText(order)),
    ...titledText("Falla que reporta el cliente:", order.reportedFault),
  ];
}

function budgetBlocks(lines: readonly ServiceOrderLine[]): PrintBlock[] {
  // Cancelled lines go first, so that neither the prices nor the customer's own parts below can
  // show them.
  const active = lines.filter(isLineActive);
  // When nothing is left to charge, a sentence that the budget is still to come replaces the
  // total.
  const charged = active.filter(isLineChargeable);
  // Rows show gross amounts and the discount stands once below them: 100.00, then -5.00, then a
  // total of 95.00.
  const { total, discount } = serviceOrderTotals(charged);
  return [
    strong("Presupuesto:"),
    ...(charged.length === 0 ? [plain("Por definir después de la revisión.")] : []),
    ...charged.map((line) => row(lineQuantityText(line), formatMoney(lineGrossCents(line)))),
    ...(discount > 0 ? [row("Descuento:", `-${formatMoney(discount)}`)] : []),
    ...(charged.length > 0 ? [row("TOTAL PRESUPUESTO:", formatMoney(total), { bold: true })] : []),
    ...active
      .filter(({ kind }) => kind === "CUSTOMER_PART")
      .map(({ description }) => plain(`Repuesto del cliente: ${description}`)),
  ];
}

/** The customer's proof of what he paid already. */
const depositBlocks = (
  lines: readonly ServiceOrderLine[],
  unappliedCents: Cents,
): readonly PrintBlock[] =>
  unappliedCents > 0
    ? [
        row("A cuenta:", formatMoney(unappliedCents)),
        row("SALDO:", formatMoney(remainingForDepositCents(lines, unappliedCents)), { bold: true }),
      ]
    : [];

function termsBlocks({ order, settings, originNumber }: ReceiptFacts): PrintBlock[] {
  const { promisedAt, technicianName } = order;
  // Without days of its own, the order gets the text of noWarrantyText, which can name the order
  // whose warranty goes on.
  const warrantyDays = givenWarrantyDays(order);
  // Each line of the text is one condition. Blank lines go before the numbering, so "a", "", "b"
  // print as 1 and 2.
  const conditions = serviceConditionsText(settings)
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);
  // Without a promised date, promiseText isn't called and labeledRow drops the row.
  return [
    ...labeledRow("Fecha estimada:", promisedAt && promiseText(promisedAt)),
    ...labeledRow(
      "Garantía:",
      warrantyDays ? `${warrantyDays} días desde la entrega` : noWarrantyText(originNumber),
    ),
    ...labeledRow("Técnico:", technicianName),
    separator,
    strong("CONDICIONES"),
    ...conditions.map((line, index) => plain(`${index + 1}. ${line}`)),
  ];
}
