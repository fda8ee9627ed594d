// The product grid and the customer picker by themselves. ?productos=3000 fills the shop, ?bloquear refuses what
// the stock doesn't hold.
import "#app/theme.css";
import { StrictMode, useMemo, useState } from "react";
import { createRoot } from "react-dom/client";
import { ActionButton } from "#app/widgets/ActionButton";
import { useKeyboardWedgeScanner } from "#catalog/useKeyboardWedgeScanner";
import type { Customer } from "#core/db/records/customer";
import type { Packaging, Product } from "#core/db/records/product";
import { CustomerPickerDialog } from "../../src/pos/customerPicker/CustomerPickerDialog";
import { PosProductGrid } from "../../src/pos/grid/PosProductGrid";
import { useMinuteClock } from "../../src/pos/grid/useMinuteClock";
import { testCustomer, testProduct, testStoreId } from "../records";
import styles from "./counterPage.module.css";

const packOf = (name: string, unitsPerPackage: number, price: number): Packaging => ({
  id: `${name} ${unitsPerPackage}`,
  name,
  unitsPerPackage,
  price,
  barcode: `775000000${unitsPerPackage}`,
});

const bakery: readonly Partial<Product>[] = [
  {
    name: "Pan francés",
    category: "Panes",
    price: 0.3,
    currentStock: 184,
    barcode: "7751234567892",
  },
  { name: "Ciabatta", category: "Panes", price: 0.6, currentStock: 42 },
  { name: "Empanada de carne", category: "Bocaditos", price: 4.5, currentStock: 12 },
  {
    name: "Torta de chocolate",
    category: "Pastelería",
    price: 6.5,
    currentStock: 8,
    saleMode: "SIZES",
    packagings: [packOf("Porción", 1, 6.5), packOf("Mediana", 8, 48), packOf("Grande", 12, 66)],
  },
  { name: "Café americano", category: "Bebidas", price: 5, currentStock: 0 },
  {
    name: "Gaseosa 500 ml",
    category: "Bebidas",
    price: 3.5,
    currentStock: 25,
    packagings: [packOf("Six pack", 6, 19), packOf("Caja", 24, 72)],
  },
  {
    name: "Queso fresco",
    category: "Lácteos",
    price: 24,
    currentStock: 6.35,
    unit: "KG",
    saleMode: "QUANTITY",
    allowFractionalSale: true,
  },
  { name: "Jamón del país", category: "Abarrotes", price: 38, currentStock: 3.2, unit: "KG" },
  { name: "Leche evaporada", category: "Lácteos", price: 4.2, currentStock: 36 },
  { name: "Arroz extra", category: "Abarrotes", price: 4.8, currentStock: 3, unit: "KG" },
  { name: "Croissant", category: "Pan Dulce", price: 3, currentStock: 16 },
  {
    name: "Alfajor relleno con manjar blanco y coco rallado",
    category: "Pan Dulce",
    price: 2,
    currentStock: 30,
  },
];

const settings = new URLSearchParams(location.search);
const productCount = Number(settings.get("productos") ?? bakery.length);

const products = Array.from({ length: productCount }, (_, index): Product => {
  const like = bakery[index % bakery.length] ?? {};
  const round = Math.floor(index / bakery.length);
  const isFirst = round === 0;
  return testProduct({
    ...like,
    id: `product-${index}`,
    name: isFirst ? `${like.name}` : `${like.name} ${round}`,
    barcode: (isFirst && like.barcode) || `2${String(index).padStart(7, "0")}`,
  });
});

const customers: readonly Customer[] = [
  testCustomer({ documentNumber: "45678912", phone: "987654321" }),
  testCustomer({ id: "customer-2", name: "BODEGA EL SOL SAC", documentNumber: "20512345678" }),
  testCustomer({ id: "customer-3", name: "Julio Paredes" }),
  ...Array.from({ length: productCount }, (_, index) =>
    testCustomer({ id: `more-${index}`, name: `Cliente ${index}`, phone: `9${index}` }),
  ),
];

interface Choice {
  readonly id: number;
  readonly text: string;
  readonly productId: string;
  readonly units: number;
}

function CounterPage() {
  const [choices, setChoices] = useState<readonly Choice[]>([]);
  const [customer, setCustomer] = useState<Customer | null>(null);
  const [isPicking, setIsPicking] = useState(false);
  const [isListening, setIsListening] = useState(false);
  const minute = useMinuteClock();

  function add(product: Product, packaging?: Packaging, quantity = 1) {
    const units = (packaging?.unitsPerPackage ?? 1) * quantity;
    const text = [product.name, packaging?.name, quantity].filter(Boolean).join(" · ");
    setChoices((current) => [
      { id: current.length, text, productId: product.id, units },
      ...current,
    ]);
  }

  const codes = useMemo(() => new Map(products.map((product) => [product.barcode, product])), []);
  useKeyboardWedgeScanner({
    enabled: isListening,
    onScan(code) {
      const product = codes.get(code);
      if (product) add(product);
    },
  });

  return (
    <div className={styles.page}>
      <PosProductGrid
        products={products}
        onSelectProduct={add}
        onBack={() => setChoices([])}
        allowNegativeStock={!settings.has("bloquear")}
        unitsInCart={(id) =>
          choices
            .filter(({ productId }) => productId === id)
            .reduce((sum, { units }) => sum + units, 0)
        }
      />
      <aside className={styles.ticket}>
        <p>
          {minute.toLocaleTimeString("es-PE")} · {choices.length} elegidos
        </p>
        <label>
          <input
            type="checkbox"
            checked={isListening}
            onChange={(event) => setIsListening(event.target.checked)}
          />{" "}
          Escuchar al lector
        </label>
        <ActionButton
          label={customer?.name ?? "Cliente"}
          variant="secondary"
          onClick={() => setIsPicking(true)}
        />
        <ol aria-label="Elegidos">
          {choices.slice(0, 20).map(({ id, text }) => (
            <li key={id}>{text}</li>
          ))}
        </ol>
      </aside>
      <CustomerPickerDialog
        isOpen={isPicking}
        onClose={() => setIsPicking(false)}
        customers={customers}
        selectedCustomerId={customer?.id ?? null}
        onSelectCustomer={setCustomer}
        tenantId={testStoreId}
        onCustomerCreated={() => {}}
      />
    </div>
  );
}

const root = document.getElementById("root");
if (!root) throw new Error("The page has no root element.");
createRoot(root).render(
  <StrictMode>
    <CounterPage />
  </StrictMode>,
);
