// A till at its barest, for watching two of them agree: edit a product, sell it, see what the badge says.
// ?tienda= names the store; the backend must know the device. ?primera shows the first download.
import "#app/theme.css";
import { useLiveQuery } from "dexie-react-hooks";
import { useEffect, useState } from "react";
import { createRoot } from "react-dom/client";
import { HydrationOverlay } from "#app/sync/HydrationOverlay";
import { OfflineBanner } from "#app/sync/OfflineBanner";
import { SyncBadge } from "#app/sync/SyncBadge";
import { ActionButton } from "#app/widgets/ActionButton";
import { TextField } from "#app/widgets/TextField";
import { localDb } from "#core/db/localDatabase";
import type { Product } from "#core/db/records/product";
import { initDeviceIdentity } from "#core/device/deviceIdentity";
import { runTenantHydration, setDownloadRetry } from "#core/sync/firstDownload";
import { syncManager } from "#core/sync/syncManager";
import { sell } from "../sync/shop";

const settings = new URLSearchParams(location.search);
const storeId = settings.get("tienda") ?? "";

/**
 * Each sale goes to the fixed shift id `shift-1`; nothing on this page opens a shift.
 */
const charge = (productId: string) =>
  sell({ db: localDb, storeId }, { productId, shiftId: "shift-1" });

/**
 * Products and the number of sales come from live queries, so what a sync writes into `localDb`
 * shows without a reload, just like what is edited here.
 */
function SyncPage() {
  // The last argument stands in until the first answer, so `map` below has an array to work on
  // from the start.
  const products = useLiveQuery(() => localDb.products.toArray(), [], []);
  const sales = useLiveQuery(() => localDb.sales.count(), [], 0);
  useEffect(() => {
    const download = () => void runTenantHydration(storeId, localDb);
    // Set before the first download begins, so that a retry is already in place should that one
    // fail. It is set without `?primera` too.
    setDownloadRetry(download);
    if (settings.has("primera")) download();
  }, []);

  return (
    <main style={{ display: "grid", gap: 16, padding: 24, maxWidth: 480 }}>
      <OfflineBanner storeId={storeId} />
      <SyncBadge storeId={storeId} />
      <ActionButton
        label="Preguntar a la nube"
        variant="secondary"
        onClick={() => syncManager.requestCloudSync(storeId)}
      />
      <p>Ventas: {sales}</p>
      {products.map((product) => (
        <ProductForm key={product.id} product={product} />
      ))}
      <HydrationOverlay />
    </main>
  );
}

/**
 * The fields start empty instead of copying the product. A change that arrives from another till
 * therefore updates the heading and the stock, but never what is being typed.
 */
function ProductForm({ product }: { product: Product }) {
  const [name, setName] = useState("");
  // Kept as text while it is typed and turned into a number on saving, so a half-written "4."
  // isn't rewritten under the cursor.
  const [price, setPrice] = useState("");
  // Each button passes just its own field, so saving a name here doesn't write back an old price
  // over one that another till has changed.
  const save = (changes: Partial<Product>) => localDb.products.update(product.id, changes);
  return (
    <section aria-label="Producto">
      <h2>{product.name}</h2>
      <p>
        Precio {product.price}, stock {product.currentStock}
      </p>
      <TextField label="Nombre" value={name} onChange={setName} />
      <ActionButton label="Guardar nombre" onClick={() => void save({ name })} />
      <TextField label="Precio" value={price} onChange={setPrice} />
      <ActionButton label="Guardar precio" onClick={() => void save({ price: Number(price) })} />
      <ActionButton label="Vender uno" onClick={() => void charge(product.id)} />
    </section>
  );
}

// Awaited before rendering, so no component asks for a sync or a download before the device has
// its identity.
await initDeviceIdentity();
const root = document.getElementById("root");
// Without `StrictMode`, which in development runs effects twice and would start the first download
// twice.
if (root) createRoot(root).render(<SyncPage />);
