// The counter by itself, on the browser's own database. ?productos=3000 fills the shop; ?bloquear refuses what the
// stock doesn't hold; ?dolares takes them; ?notas issues nothing else; ?sinturno begins without a shift; ?lectura only
// looks on.
import "#app/theme.css";
import { StrictMode, useState } from "react";
import { createRoot } from "react-dom/client";
import { useCurrentShift } from "#app/managers/useCurrentShift";
import { useCustomersManager } from "#app/managers/useCustomersManager";
import { useInventoryManager } from "#app/managers/useInventoryManager";
import { SessionContext } from "#app/session";
import { BrandLogo } from "#app/widgets/BrandLogo";
import { Loading } from "#app/widgets/Loading";
import { ToastHost } from "#app/widgets/ToastHost";
import { localDb } from "#core/db/localDatabase";
import { CounterScreen } from "../../src/pos/counter/CounterScreen";
import { useWorkplaceKeyboard } from "../../src/pos/counter/keyboard/useWorkplaceKeyboard";
import { testShift, testStoreId, testTenant, testUser } from "../records";
import { bakeryCustomers, bakeryProducts } from "./bakery";
import styles from "./counterPage.module.css";

const settings = new URLSearchParams(location.search);
const rosa = testUser();
const shift = testShift({ terminalId: "till-1" });
const store = testTenant({
  isSandbox: !settings.has("notas"),
  enableDualCurrency: settings.has("dolares"),
  negativeStockPolicy: settings.has("bloquear") ? "BLOCK" : "ALLOW",
});

function CounterPage() {
  const inventory = useInventoryManager(testStoreId);
  const { customers } = useCustomersManager(testStoreId);
  useWorkplaceKeyboard(inventory.products);
  const { currentShift } = useCurrentShift({
    storeId: testStoreId,
    userId: rosa.id,
    role: rosa.role,
    terminalId: "till-1",
  });
  const [isSelling, setIsSelling] = useState(false);
  const [place, setPlace] = useState("Punto de venta");

  return (
    <div className={styles.frame}>
      <header className={styles.bar}>
        <BrandLogo size={34} />
        <strong className={styles.place}>{place}</strong>
        {isSelling && "Venta en curso"}
      </header>
      <main>
        {inventory.hasProducts && currentShift !== undefined ? (
          <SessionContext
            value={{
              user: rosa,
              storeId: testStoreId,
              store: { ...store }, // a new object each time, as after every synchronisation
              stores: [store],
              isReadOnly: settings.has("lectura"),
            }}
          >
            <CounterScreen
              products={inventory.products}
              customers={customers}
              currentShift={currentShift}
              onRequestOpenShift={() => void localDb.cashShifts.put(shift)}
              onCartChange={setIsSelling}
              onBackToApps={() => setPlace("Inicio")}
              onOpenModule={setPlace}
            />
          </SessionContext>
        ) : (
          <Loading />
        )}
      </main>
      <ToastHost />
    </div>
  );
}

const root = document.getElementById("root");
if (!root) throw new Error("The page has no root element.");
await localDb.tenants.put(store);
if ((await localDb.products.count()) === 0) {
  await localDb.products.bulkAdd(bakeryProducts(Number(settings.get("productos") ?? 12)));
  await localDb.customers.bulkAdd(bakeryCustomers);
  if (!settings.has("sinturno")) await localDb.cashShifts.put(shift);
}
createRoot(root).render(
  <StrictMode>
    <CounterPage />
  </StrictMode>,
);
