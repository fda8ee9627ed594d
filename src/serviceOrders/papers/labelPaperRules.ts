/*
 * Turns an order into the print blocks of a small label, six lines in a fixed order.
 */
import { displayDate, limaDate } from "#core/calendar";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import { centered, type PrintBlock, plain, strong } from "#documents/tickets/printBlockRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";
import { capitalized } from "./paperBlockRules";

/**
 * Counts the three dots too: 60 characters stay whole, 61 become 57 and the dots.
 */
const longestFault = 60;

/** Stays with the device in the workshop. */
export function serviceLabelBlocks(order: ServiceOrder): PrintBlock[] {
  // Trimmed before it is measured, so blanks at the ends don't count.
  const fault = order.reportedFault.trim();
  return [
    centered(order.number, { bold: true, size: 2 }),
    strong(order.customerName),
    plain(`Cel. ${order.customerPhone}`),
    plain(capitalized(describeServiceDevice(order.device))),
    plain(fault.length > longestFault ? `${fault.slice(0, longestFault - 3)}...` : fault),
    plain(`Recibido ${displayDate(limaDate(order.receivedAt))}`),
  ];
}
