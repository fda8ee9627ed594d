/*
 * Times four waits in one frame: opening the counter, opening the catalogue, searching by one
 * letter and opening a product's form. The frame creates its own products, and photos are then
 * written into the shared local database before anything is timed. The steps run in the order they
 * are listed, each starting from the screen that the one before left open.
 */
import { localDb } from "#core/db/localDatabase";
import type { Bench } from "./page";
import { shown } from "./shown";
import { timeAndBlockOf } from "./timing";

/** What a shop with many products waits for, next to one with few and no photos. */
export const benches: readonly Bench[] = [
  { name: "Counter, catalogue and product form, 100 products", run: () => openAll(100, 0) },
  {
    name: "Counter, catalogue and product form, 5,000 products, 2,000 with photos",
    run: () => openAll(5_000, 2_000),
  },
];

async function openAll(products: number, photos: number): Promise<string> {
  const frame = document.createElement("iframe");
  frame.style.cssText = "width: 1366px; height: 768px";
  frame.src = `/testing/pages/enterWorkplace.html?rol=ADMIN&turno&productos=${products}`;
  document.body.append(frame);
  await shown(frame, 'main button[title="Punto de Venta"]:enabled');
  // The products must exist before they can get a picture, hence only after the tile is enabled.
  // With 0 photos nothing is read or written.
  await addPhotos(photos);
  const press = async (selector: string) => (await shown(frame, selector)).click();

  const steps: Record<string, () => Promise<unknown>> = {
    counter: async () => {
      await press('main button[title="Punto de Venta"]');
      await shown(frame, '[aria-label="Productos"] li');
    },
    catalogue: async () => {
      await press('main button[title="Productos & Precios"]');
      await shown(frame, '[aria-label="Productos"] tbody tr');
    },
    "a letter": async () => {
      const field = await shown<HTMLInputElement>(frame, 'input[type="search"]');
      // The letter is typed into the catalogue that the step before opened, and the step ends when
      // a product that matches it is in the table.
      typeInto(field, "q");
      await shown(frame, '[aria-label="Productos"] tbody tr [aria-label="Elegir Queso fresco"]');
    },
    form: async () => {
      await press('button[title="Modificar precio y ficha del producto"]');
      await shown(frame, "dialog form input");
    },
  };
  const figures: string[] = [];
  for (const [name, step] of Object.entries(steps)) {
    figures.push(`${name} ${await timeAndBlockOf(step)}`);
    // The catalogue's tile is on the home, so the counter must be left first. The other steps stay
    // within the catalogue.
    if (name === "counter") frame.contentWindow?.history.back(); // to the home
  }
  frame.remove();
  return figures.join("; ");
}

/** Pictures of 20 kB, each another one. */
async function addPhotos(count: number): Promise<void> {
  // Takes the first products by primary key, or fewer if the store has less than the count.
  const products = await localDb.products.limit(count).toArray();
  await localDb.products.bulkPut(
    products.map((product) => ({
      ...product,
      imageUrl: `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"><!--${product.id.padEnd(20_000)}--></svg>`,
    })),
  );
}

/** Writes into a field as if a person had typed it. */
export function typeInto(field: HTMLInputElement, text: string): void {
  // An element in a frame belongs to that frame's window, which has its own HTMLInputElement.
  const { HTMLInputElement: Input } = field.ownerDocument
    .defaultView as unknown as typeof globalThis;
  // A framework may shadow the value property on the element itself to track it. Going through the
  // prototype leaves that tracker unaware, so the event below counts as a change.
  Object.getOwnPropertyDescriptor(Input.prototype, "value")?.set?.call(field, text);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
