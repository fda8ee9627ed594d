/*
 * Turns a list of undelivered kitchen tickets into one Spanish sentence, choosing the wording by
 * network, by whether the tills were to print them, and by their number.
 */
import type { KitchenTicket, Station } from "#core/db/records/salon";
import { tillStationId } from "../kitchen/kitchenTicketRules";

/**
 * The set names each place once: Mesa 2, Mesa 2 and Mesa 5 become "Mesa 2 y Mesa 5".
 */
const listed = (names: readonly string[]): string =>
  new Intl.ListFormat("es").format(new Set(names));

/** One sentence for all that no kitchen knows of. Without a network neither printers nor displays are to blame. */
export function printFailureText(
  failures: readonly KitchenTicket[],
  stations: readonly Station[],
  hasNetwork: boolean,
): string {
  const places = listed(failures.map(({ label }) => label));
  if (!hasNetwork) return `Sin conexión, cocina aún no recibe lo de ${places}: avísale en persona.`;
  const kitchens = listed(
    failures.map((ticket) => stations.find(({ id }) => id === ticket.stationId)?.name ?? "Cocina"),
  );
  // A single ticket that was not for the tills is enough to get the wording further down.
  if (failures.every(({ forTill }) => forTill)) {
    return failures.every(({ stationId }) => stationId === tillStationId)
      ? `Comanda de ${places}. Nadie la imprimió: avisa a cocina.`
      : `Comanda de ${places} para ${kitchens}. Nadie la imprimió: avisa a ${kitchens}.`;
  }
  // Missing and empty errors drop out, and equal ones are told once.
  const reasons = [...new Set(failures.flatMap(({ lastPrintError }) => lastPrintError || []))];
  // Counts tickets, not tables: two tickets of one table take the plural.
  const start =
    failures.length > 1
      ? `Las comandas de ${places} para ${kitchens} no llegaron a cocina`
      : `La comanda de ${places} para ${kitchens} no llegó a cocina`;
  return [start, ...reasons].join(": ");
}
