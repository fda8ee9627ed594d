import type { InvoiceScanDraft } from "#core/db/records/invoiceScan";
import { buildScanReview } from "#purchasing/scan/buildScanReview";
import { parseInvoiceScan } from "#purchasing/scan/reading/invoiceScanRules";
import { prepareInvoiceFile } from "#purchasing/scan/reading/prepareInvoiceFile";
import { bakeryProducts } from "../testing/pages/bakery";
import type { Bench } from "./page";
import { timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [
  { name: "An invoice of 40 lines beside 5000 products", run: compareLines },
  { name: "A photo of 12 megapixels until it can be sent", run: preparePhoto },
];

function compareLines(): Promise<string> {
  const products = bakeryProducts(5_000).map((product, index) => ({
    ...product,
    name: `${product.name} marca${index % 700} ${index % 90} g`,
  }));
  const lines = products.slice(0, 40).map(({ name }) => ({
    ...{ description: name.toUpperCase().replace("E", ""), quantity: "2", unitPrice: "3.00" },
  }));
  const draft = { id: "draft", scans: [parseInvoiceScan({ lines })], qr: null };
  return timeAndBlockOf(() =>
    buildScanReview(draft as unknown as InvoiceScanDraft, { products, rawMaterials: [] }, []),
  );
}

async function preparePhoto(): Promise<string> {
  const canvas = Object.assign(document.createElement("canvas"), { width: 4000, height: 3000 });
  const context = canvas.getContext("2d");
  for (let index = 0; context && index < 4_000; index++) {
    context.fillStyle = `hsl(${(index * 137) % 360} 60% 50%)`;
    context.fillRect((index * 997) % 4000, (index * 613) % 3000, 300, 40);
  }
  const photo = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/jpeg"));
  if (!photo) throw new Error("The browser wrote no JPEG.");
  return timeAndBlockOf(() => prepareInvoiceFile(photo));
}
