import type { InvoiceScanDraft } from "#core/db/records/invoiceScan";
import { buildScanReview } from "#purchasing/scan/buildScanReview";
import { parseInvoiceScan } from "#purchasing/scan/reading/invoiceScanRules";
import { prepareInvoiceFile } from "#purchasing/scan/reading/prepareInvoiceFile";
import { testProduct } from "../testing/records";
import type { Bench } from "./page";
import { timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [
  { name: "An invoice of 40 lines among 5,000 products", run: matchInvoice },
  { name: "A photo of 12 megapixels until it can be sent", run: preparePhoto },
];

const syllables = "ba ce di fo gu la me ni po ru sa te vi zo cha lle".split(" ");

/** As many different words as a hardware store has. */
const wordOf = (seed: number): string =>
  [seed, seed * 7 + 3, seed * 13 + 5]
    .map((number) => syllables[(number >> 3) % syllables.length])
    .join("") + (syllables[seed % syllables.length] ?? "");

const nameOf = (index: number): string =>
  `${wordOf(index % 700)} ${wordOf(index)} ${wordOf(index * 3)} ${(index % 9) + 1} kg`;

async function matchInvoice(): Promise<string> {
  const products = Array.from({ length: 5_000 }, (_, index) =>
    testProduct({ id: `product-${index}`, name: nameOf(index), brand: wordOf(index % 90) }),
  );
  const lines = Array.from({ length: 40 }, (_, line) => ({
    description: nameOf(line * 120)
      .toUpperCase()
      .replaceAll("E", ""),
    normalizedDescription: nameOf(line * 120),
    quantity: "2",
    unitPrice: "10.00",
    amount: "20.00",
  }));
  const draft: InvoiceScanDraft = {
    ...{ id: "draft", tenantId: "tenant-1", userId: "user-1", qr: null },
    ...{ createdAt: "", updatedAt: "", expiresAt: "" },
    scans: [parseInvoiceScan({ supplierName: "Andina", lines })],
  };
  return timeAndBlockOf(() => buildScanReview(draft, { products, rawMaterials: [] }, []));
}

async function preparePhoto(): Promise<string> {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: 4000, height: 3000 });
  const surface = canvas.getContext("2d");
  for (let spot = 0; surface && spot < 20_000; spot++) {
    surface.fillStyle = `hsl(${spot % 360} 60% 50%)`;
    surface.fillRect((spot * 397) % 4000, (spot * 211) % 3000, 40, 40);
  }
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/jpeg"));
  if (!photo) throw new Error("There is no photo.");
  return timeAndBlockOf(() => prepareInvoiceFile(photo));
}
