import type { Tenant } from "#core/db/records/tenant";
import { demoBakeryId, demoHardwareStoreId } from "./demoStoreIds";

/** The demo businesses: three bakeries and a hardware store. All names and numbers are made up. */
export function demoStores(): Tenant[] {
  const createdAt = new Date().toISOString();
  return stores.map((store) => ({ ...store, createdAt, updatedAt: createdAt }));
}

const shopModules = [
  ...["POS", "SALES", "SALES_GOALS", "SHIFT_AUDIT", "PRODUCTS", "INVENTORY", "RECEPTION"],
  ...["TRANSFERS", "PHYSICAL_INVENTORY", "AUDIT_HUB", "SALES_ANALYTICS"],
];
const officeModules = ["CRM", "FIADOS", "WASTE", "REPORTS", "USERS", "ACCOUNTING"];

const stores: readonly Omit<Tenant, "createdAt" | "updatedAt">[] = [
  {
    id: demoBakeryId,
    businessName: "PANADERIA LA ESPIGUITA S.A.C.",
    tradeName: "Panadería La Espiguita",
    taxId: "20000000010",
    address: "Av. Los Hornos 120",
    city: "Lima",
    phone: "900000010",
    ticketSlogan: "Pan caliente todo el día",
    ticketFooter: "¡Gracias por su compra!",
    businessType: "PANADERIA",
    brandColor: "amber",
    currencySymbol: "S/",
    paperWidth: "80mm",
    activeModules: [...shopModules, "PRODUCTION", ...officeModules],
  },
  {
    id: "tenant-demo-002",
    businessName: "HORNO DON FELIPE E.I.R.L.",
    tradeName: "Horno Don Felipe",
    taxId: "20000000028",
    address: "Jr. Los Trigales 45",
    city: "Arequipa",
    phone: "900000028",
    ticketSlogan: "El pan de la casa",
    ticketFooter: "Vuelva pronto",
    paperWidth: "58mm",
  },
  {
    id: "tenant-demo-003",
    businessName: "PASTELERIA DULCE NORTE S.A.C.",
    tradeName: "Pastelería Dulce Norte",
    taxId: "20000000036",
    address: "Calle Las Vainillas 310",
    city: "Trujillo",
    phone: "900000036",
    ticketSlogan: "Tortas para cada celebración",
    ticketFooter: "Haga su pedido con un día de anticipación",
    paperWidth: "80mm",
  },
  {
    id: demoHardwareStoreId,
    businessName: "FERRETERIA EL TORNILLO FELIZ S.A.C.",
    tradeName: "Ferretería El Tornillo Feliz",
    taxId: "20000000044",
    address: "Av. Los Constructores 780",
    city: "Lima",
    phone: "900000044",
    ticketSlogan: "Todo para su obra",
    ticketFooter: "Cambios con su comprobante dentro de 7 días",
    businessType: "FERRETERIA",
    brandColor: "blue",
    currencySymbol: "S/",
    paperWidth: "80mm",
    enableDualCurrency: false,
    exchangeRateBuy: 3.75,
    exchangeRateSell: 3.78,
    activeModules: [...shopModules, "QUOTES", "CUSTODY", ...officeModules],
  },
];
