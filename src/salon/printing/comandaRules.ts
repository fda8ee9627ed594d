/*
 * Lays out a comanda as print blocks, without printing anything. `comandaBlocks` sets the order on
 * paper: warnings and the round, then kitchen and table, then the details of the send, then the
 * dishes. Each dish becomes one tall line with indented details below it. Optional fields that are
 * missing leave out their row, so no label stands without a value.
 */
import { roundTo } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { OpenOrderType, OrderLine, StationId } from "#core/db/records/salon";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { formerLabels } from "../kitchen/guestPlaceRules";
import { comboPartQuantityText, comboPartsForStation } from "../kitchen/stationRules";
import { lineNameWithPackaging, orderedProductName } from "../orders/orderCartRules";

/** What a kitchen reads on paper. */
export interface Comanda {
  readonly stationName: string;
  /** Whose dishes they are: "Mesa 4". */
  readonly label: string;
  readonly waiterName?: string | undefined;
  readonly orderType?: OpenOrderType | undefined;
  /**
   * Only undefined leaves out the row; a 0 would be printed as "#0".
   */
  readonly seq?: number | undefined;
  /** 14:07 */
  readonly sentAt: string;
  readonly lines: readonly OrderLine[];
  readonly productNames: ReadonlyMap<ProductId, string>;
  /** It tells to stop, not to cook. */
  readonly isVoid?: boolean | undefined;
  /**
   * Also takes "ADICIONAL" off the heading and adds the guests' former tables.
   */
  readonly isReprint?: boolean | undefined;
  /** Which send of the account it is. */
  readonly round?: number | undefined;
  /** Of a combo, this kitchen gets its own parts. */
  readonly stationId?: StationId | undefined;
}

/**
 * The Record type demands a label for each order type, so a new one doesn't compile until it has
 * its word here.
 */
const orderTypeLabels: Readonly<Record<OpenOrderType, string>> = {
  DINE_IN: "Mesa",
  TAKEAWAY: "Para llevar",
  DELIVERY: "Delivery",
  COUNTER: "Mostrador",
};

export function comandaBlocks(comanda: Comanda): PrintBlock[] {
  const { stationName, label, waiterName, orderType, seq, sentAt, lines } = comanda;
  const header = sendHeader(comanda);
  // Whoever holds a void or a copy has to match it with an earlier paper, which may name another
  // table. A first paper has nothing to be matched with.
  const former = comanda.isVoid || comanda.isReprint ? formerLabels(label, lines) : [];
  return [
    ...(comanda.isVoid ? [title("*** ANULAR ***")] : []),
    ...(comanda.isReprint ? [centred("*** REIMPRESION ***")] : []),
    ...(header ? [{ ...centred(header), tall: true }] : []),
    title(stationName.toUpperCase()),
    title(label),
    ...former.map((told) => ({ ...centred(`antes ${told}`), tall: true })),
    { kind: "separator" },
    ...(orderType ? [columns("Tipo:", orderTypeLabels[orderType])] : []),
    ...(seq === undefined ? [] : [columns("Comanda:", `#${seq}`)]),
    columns("Hora:", sentAt),
    ...(waiterName ? [columns("Mesero:", waiterName)] : []),
    { kind: "separator" },
    ...lines.flatMap((line) => comandaLineBlocks(line, comanda)),
    { kind: "separator" },
  ];
}

/**
 * `as const` keeps "text" and "center" as literal types; as plain strings they wouldn't fit a
 * `PrintBlock`.
 */
const centred = (text: string) => ({ kind: "text", text, align: "center", bold: true }) as const;
const title = (text: string) => ({ ...centred(text), size: 2 }) as const;
const columns = (left: string, right: string) => ({ kind: "columns", left, right }) as const;

/** "PEDIDO 2 - ADICIONAL": the guests ordered again. */
function sendHeader({ round, isReprint }: Comanda): string {
  if (round === undefined) return "";
  // Round 1 gives "PEDIDO 1", round 2 "PEDIDO 2 - ADICIONAL", and a copy of round 2 just "PEDIDO
  // 2".
  return round > 1 && !isReprint ? `PEDIDO ${round} - ADICIONAL` : `PEDIDO ${round}`;
}

function comandaLineBlocks(
  line: OrderLine,
  { productNames, stationId, isVoid }: Comanda,
): PrintBlock[] {
  const name = lineNameWithPackaging(orderedProductName(line, productNames), line);
  // Three spaces set details off from the dish they belong to. Spreading `false` adds nothing, so
  // a plain detail has no `bold` key at all.
  const detail = (text: string, bold = false): PrintBlock => ({
    kind: "text",
    text: `   ${text}`,
    ...(bold && { bold }),
  });
  // A dish without a measure leaves no stray space: 0.385 with "kg" gives "0.385 kg", 1.5 without
  // one gives "1.5".
  const quantity = [roundTo(line.quantity, 3), line.measure].filter(Boolean).join(" ");
  return [
    {
      kind: "text",
      text: `${quantity} x ${name.toUpperCase()}`,
      bold: true,
      tall: true,
    },
    ...comboPartsForStation(line, stationId).map((part) =>
      detail(comboPartQuantityText(part, line.quantity).toUpperCase(), true),
    ),
    ...line.modifiers.map((modifier) => detail(`+ ${modifier.name}`)),
    ...(line.note ? [detail(`NOTA: ${line.note}`, true)] : []),
    ...(isVoid && line.voidReason ? [detail(`MOTIVO: ${line.voidReason}`)] : []),
  ];
}
