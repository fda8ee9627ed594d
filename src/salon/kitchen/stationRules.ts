import { normalizeCategory } from "#catalog/categories/categoryRules";
import { compareByName } from "#catalog/nameRules";
import { soldMeasure } from "#catalog/saleModeRules";
import { formatFixed, multiplyRounded, roundTo } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { ComboPart, OrderLine, Station, StationId } from "#core/db/records/salon";

// Which kitchen prepares what. Lists of stations are in the order of their names.

export const maxStationNameLength = 40;

export const sortedByName = <Named extends { readonly name: string }>(
  items: readonly Named[],
): Named[] => [...items].sort(compareByName);

const nameKey = (name: string): string => name.trim().toLowerCase();

/** What is wrong with a kitchen, or nothing. */
export function validateStation(station: Station, others: readonly Station[]): string | null {
  const name = station.name.trim();
  const { printerTarget, backupStationId } = station;
  if (!name || name.length > maxStationNameLength) {
    return `La cocina necesita un nombre de hasta ${maxStationNameLength} caracteres`;
  }
  if (others.some((other) => nameKey(other.name) === nameKey(name))) {
    return "Ya hay una cocina con ese nombre";
  }
  if (printerTarget !== undefined && !isValidPrinterTarget(printerTarget)) {
    return "La impresora va como direccion:puerto de la red del local, por ejemplo 10.0.0.50:9100";
  }
  if (backupStationId === station.id) return "Una cocina no puede ser su propio respaldo";
  if (backupStationId && !others.some(({ id }) => id === backupStationId)) {
    return "La cocina de respaldo no existe";
  }
  const keys = station.categories.map(normalizeCategory);
  if (new Set(keys).size < keys.length) return "Hay categorias repetidas";
  const taken = conflictingCategories(station, others);
  return taken.length > 0 ? `Estas categorias ya van a otra cocina: ${taken.join(", ")}` : null;
}

/** Categories of an active kitchen that another active one prepares. */
export function conflictingCategories(station: Station, others: readonly Station[]): string[] {
  if (!station.active) return [];
  const taken = new Set(
    others
      .filter((other) => other.active && other.id !== station.id)
      .flatMap(({ categories }) => categories.map(normalizeCategory)),
  );
  return station.categories.filter((category) => taken.has(normalizeCategory(category)));
}

const number = "(0|[1-9]\\d{0,2})";
const targetForm = new RegExp(`^${number}\\.${number}\\.${number}\\.${number}:([1-9]\\d{0,4})$`);

/** An address within the shop's own network: nothing is ever printed at a stranger's. */
export function isValidPrinterTarget(target: string): boolean {
  const parts = targetForm.exec(target)?.slice(1).map(Number);
  if (!parts) return false;
  const [first = 0, second = 0, , , port = 0] = parts;
  const isPrivate =
    first === 10 ||
    (first === 172 && second >= 16 && second <= 31) ||
    (first === 192 && second === 168) ||
    (first === 169 && second === 254);
  return isPrivate && parts.slice(0, 4).every((octet) => octet <= 255) && port <= 65535;
}

/** How the hosts call a printer of the network. */
export const kitchenPrinterId = (target: string): string => `tcp:${target}`;

export const stationForCategory = (
  stations: readonly Station[],
  category: string,
): StationId | undefined =>
  stations.find(
    ({ active, categories }) =>
      active && categories.some((own) => normalizeCategory(own) === normalizeCategory(category)),
  )?.id;

/** The kitchen itself, or the one that takes over while it is closed. */
export function resolveStation(
  stations: readonly Station[],
  stationId: StationId | undefined,
): StationId | undefined {
  const station = stations.find(({ id }) => id === stationId);
  if (!station || station.active) return station?.id;
  return stations.find(({ id, active }) => active && id === station.backupStationId)?.id;
}

/** Where a dish goes that no kitchen claims: to the one that prepares most. */
export const fallbackStation = (stations: readonly Station[]): StationId | undefined =>
  stations
    .filter(({ active }) => active)
    .reduce<Station | undefined>(
      (best, station) =>
        best && best.categories.length >= station.categories.length ? best : station,
      undefined,
    )?.id;

type RoutedLine = Pick<OrderLine, "comboParts" | "stationId">;

export function comboPartStations(
  { comboParts = [] }: RoutedLine,
  stations: readonly Station[],
): StationId[] {
  const resolved = comboParts
    .filter(({ noKitchen }) => !noKitchen)
    .map(({ stationId }) => resolveStation(stations, stationId));
  return [...new Set(resolved.filter((id) => id !== undefined))];
}

const stationOrFallback = (stations: readonly Station[], stationId: StationId | undefined) =>
  resolveStation(stations, stationId) ?? fallbackStation(stations);

/** The kitchens to which a dish is sent. They are told, too, when it is voided. */
export function routeLine(line: RoutedLine, stations: readonly Station[]): StationId[] {
  const ofParts = comboPartStations(line, stations);
  if (ofParts.length > 0) return ofParts;
  const own = stationOrFallback(stations, line.stationId);
  return own ? [own] : [];
}

/** Keeps on a dish which kitchen gets it, and on a combo which one gets each part. */
export function withRoute(line: OrderLine, stations: readonly Station[]): OrderLine {
  const unclaimed = stationOrFallback(stations, line.stationId);
  if (!unclaimed) return line;
  if (!line.comboParts || comboPartStations(line, stations).length === 0) {
    return { ...line, stationId: unclaimed };
  }
  return {
    ...line,
    comboParts: line.comboParts.map((part) =>
      part.noKitchen
        ? part
        : { ...part, stationId: resolveStation(stations, part.stationId) ?? unclaimed },
    ),
  };
}

/** The kitchen's own printer; after a failure that of its backup, then its own again. */
export function stationPrinterTarget(
  stations: readonly Station[],
  stationId: StationId,
  failures = 0,
): string | undefined {
  const station = stations.find(({ id }) => id === stationId);
  const backup = stations.find(({ id }) => id === station?.backupStationId);
  const own = station?.printerTarget;
  const other = backup?.printerTarget;
  return failures % 2 === 0 ? (own ?? other) : (other ?? own);
}

/** Where a new line goes. Once a store has a menu, drinks from the shelf skip the kitchen. */
export function newLineRoute(
  product: Pick<Product, "category" | "isMenuItem">,
  stations: readonly Station[],
  onlyDishesToKitchen: boolean,
): { readonly noKitchen?: true; readonly stationId?: StationId } {
  if (onlyDishesToKitchen && !product.isMenuItem) return { noKitchen: true };
  const stationId = stationForCategory(stations, product.category);
  return stationId ? { stationId } : {};
}

/** What a combo consists of, each part with its own kitchen. */
export const buildComboParts = (
  { combo }: Pick<Product, "combo">,
  productsById: ReadonlyMap<ProductId, Product>,
  stations: readonly Station[],
  onlyDishesToKitchen: boolean,
): ComboPart[] | undefined =>
  combo?.components.length
    ? combo.components.map(({ productId, quantity }) => {
        const product = productsById.get(productId);
        const measure = product && soldMeasure(product);
        return {
          productId,
          name: product?.name ?? "Producto",
          quantity,
          ...(measure && { measure }),
          ...(product && newLineRoute(product, stations, onlyDishesToKitchen)),
        };
      })
    : undefined;

/** What one kitchen prepares of a combo. Without a part of its own it gets to know all of them. */
export function comboPartsForStation(
  { comboParts = [] }: Pick<OrderLine, "comboParts">,
  stationId?: StationId,
): ComboPart[] {
  const cooked = comboParts.filter(({ noKitchen }) => !noKitchen);
  const own = cooked.filter((part) => part.stationId === stationId);
  return stationId && own.length > 0 ? own : cooked;
}

/** "2", "0.50", and what was weighed to the gram: "0.125 kg" */
export function quantityText(quantity: number, measure?: string): string {
  if (measure) return `${quantityText(quantity)} ${measure}`;
  if (Number.isInteger(quantity)) return String(quantity);
  return formatFixed(quantity, roundTo(quantity, 2) === roundTo(quantity, 3) ? 2 : 3);
}

/** "4 x Papas fritas" */
export function comboPartQuantityText(
  { quantity, measure, name }: ComboPart,
  lineQuantity: number,
): string {
  return `${quantityText(multiplyRounded(quantity, lineQuantity, 3), measure)} x ${name}`;
}
