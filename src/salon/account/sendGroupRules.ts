import { inTimeOrder, limaDateTime } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { OrderLine } from "#core/db/records/salon";
import { isSentToKitchen } from "../orders/orderLineRules";

/** Dishes that went to the kitchen together, or wait to go. */
export interface SendGroup {
  /** From 1 on; null for what wasn't sent yet. */
  readonly number: number | null;
  readonly sentAt?: IsoTime | undefined;
  readonly lines: readonly OrderLine[];
}

export const wasCooked = (line: OrderLine): boolean => isSentToKitchen(line) && !line.noKitchen;

const sendTimes = (lines: readonly OrderLine[]): IsoTime[] =>
  [...new Set(lines.filter(wasCooked).flatMap(({ sentAt }) => sentAt ?? []))].sort(inTimeOrder);

/** Which send of the account it was. */
export const sendNumber = (lines: readonly OrderLine[], sentAt: IsoTime): number =>
  sendTimes(lines).indexOf(sentAt) + 1;

/**
 * The shown lines by how they reached the kitchen: what waits first, then the latest send. What needs no kitchen stands
 * with the send that followed it.
 */
export function orderSendGroups(
  shown: readonly OrderLine[],
  lines: readonly OrderLine[],
): SendGroup[] {
  const times = sendTimes(lines);
  const numberOf = (line: OrderLine): number | null => {
    if (wasCooked(line)) return Math.max(0, times.indexOf(line.sentAt ?? "")) + 1;
    const next = line.noKitchen ? times.findIndex((time) => time >= line.createdAt) : -1;
    return next < 0 ? null : next + 1;
  };
  const sends = Math.max(times.length, lines.some(wasCooked) ? 1 : 0);
  const numbers = [null, ...Array.from({ length: sends }, (_, index) => sends - index)];
  return numbers
    .map((number) => ({
      number,
      sentAt: number ? times[number - 1] : undefined,
      lines: shown.filter((line) => numberOf(line) === number),
    }))
    .filter((group) => group.lines.length > 0);
}

/** "Pedido 2 · 9:05 am" */
export function sendGroupLabel({ number, sentAt, lines }: SendGroup): string {
  if (number === null) {
    return lines.some(({ noKitchen }) => !noKitchen) ? "Sin enviar" : "Recién agregado";
  }
  return sentAt ? `Pedido ${number} · ${clockText(sentAt)}` : `Pedido ${number}`;
}

/** "9:05 am" */
export function clockText(time: IsoTime): string {
  const [hour = "", minute = ""] = limaDateTime(time).time.split(":");
  return `${Number(hour) % 12 || 12}:${minute} ${Number(hour) < 12 ? "am" : "pm"}`;
}
