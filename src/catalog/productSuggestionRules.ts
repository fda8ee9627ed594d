import type { ProductUnit } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";

// What a product form proposes to each line of business. A store without one counts as a bakery, one that this version
// doesn't know as a grocery.

export const categorySuggestionsFor = (type: BusinessType = "PANADERIA"): readonly string[] =>
  categorySuggestions[type] ?? categorySuggestions.BODEGA;

/** An example for the field with the name. */
export const namePlaceholderFor = (type: BusinessType | undefined): string =>
  (type && namePlaceholders[type]) ?? "ej: nombre del producto y presentación...";

export interface UnitOption {
  readonly id: ProductUnit;
  readonly label: string;
}

export const unitOptionsFor = (type: BusinessType | undefined): readonly UnitOption[] =>
  type === "FERRETERIA" ? hardwareUnits : generalUnits;

const categorySuggestions: Readonly<Record<BusinessType, readonly string[]>> = {
  PANADERIA: [
    "Panes",
    "Pastelería",
    "Lácteos",
    "Bebidas",
    "Abarrotes",
    "Golosinas",
    "Snacks",
    "Salados",
    "Helados",
    "Tortas",
    "Otros",
  ],
  FERRETERIA: [
    "Construcción",
    "Tuberías y Grifería",
    "Electricidad e Iluminación",
    "Herramientas Eléctricas",
    "Herramientas Manuales",
    "Tornillos y Fijaciones",
    "Pinturas y Acabados",
    "Cerrajería y Seguridad",
    "Otros",
  ],
  FARMACIA: [
    "Medicamentos",
    "Vitaminas y Suplementos",
    "Cuidado Personal",
    "Bebés",
    "Primeros Auxilios",
    "Higiene",
    "Dermocosmética",
    "Otros",
  ],
  LIBRERIA: [
    "Útiles Escolares",
    "Cuadernos",
    "Escritura",
    "Papelería",
    "Arte y Dibujo",
    "Oficina",
    "Libros",
    "Otros",
  ],
  TECNOLOGIA: [
    "Celulares",
    "Accesorios",
    "Cargadores y Cables",
    "Audio",
    "Computo",
    "Impresión",
    "Almacenamiento",
    "Otros",
  ],
  MECANICA: [
    "Lubricantes y Aceites",
    "Filtros Automotrices",
    "Sistema de Frenos",
    "Encendido y Eléctrico",
    "Refrigeración y Químicos",
    "Suspensión y Transmisión",
    "Accesorios y Taller",
    "Otros",
  ],
  GENERAL: [
    "Cámaras de Seguridad",
    "Grabadores y Almacenamiento",
    "Instalación CCTV y Redes",
    "Alarmas y Control de Acceso",
    "Iluminación y Energía",
    "Seguridad y Artículos Generales",
    "Abarrotes",
    "Otros",
  ],
  RESTAURANTE: ["Entradas", "Platos de Fondo", "Menú", "Bebidas", "Postres", "Extras", "Otros"],
  CAFETERIA: ["Cafés", "Bebidas Frías", "Pastelería", "Sándwiches", "Postres", "Otros"],
  BODEGA: [
    "Bebidas",
    "Abarrotes",
    "Lácteos",
    "Snacks",
    "Desayunos",
    "Helados",
    "Limpieza",
    "Cuidado Personal",
    "Bazar & Útiles",
    "Otros",
  ],
};

const namePlaceholders: Readonly<Record<BusinessType, string>> = {
  PANADERIA: "ej: Pan Ciabatta, Empanada de Pollo...",
  FERRETERIA: 'ej: Tubo PVC 1/2" Pavco, Cable Mellizo 2x14...',
  FARMACIA: "ej: Paracetamol 500 mg x 10, Alcohol 70% 250 ml...",
  LIBRERIA: "ej: Cuaderno A4 cuadriculado, Lapicero azul...",
  TECNOLOGIA: "ej: Cargador USB-C 20W, Audífonos Bluetooth...",
  MECANICA: "ej: Aceite Mobil 1 5W-30 4L, Pastillas de Freno Bosch...",
  GENERAL: "ej: Cámara WiFi Tapo C200, Grabador DVR Hikvision...",
  RESTAURANTE: "ej: Lomo Saltado, Chicha Morada 1 L...",
  CAFETERIA: "ej: Capuccino, Croissant de Jamón...",
  BODEGA: "ej: Gaseosa 500 ml, Arroz Costeño 1 kg...",
};

const generalUnits: readonly UnitOption[] = [
  { id: "UND", label: "Unidad" },
  { id: "KG", label: "Kilo" },
  { id: "LT", label: "Litro" },
  { id: "GR", label: "Gramo" },
  { id: "PQTE", label: "Paquete" },
];

const hardwareUnits: readonly UnitOption[] = [
  { id: "UND", label: "Unidad" },
  { id: "MTR", label: "Metro" },
  { id: "KG", label: "Kilo" },
  { id: "BOLSA", label: "Bolsa" },
  { id: "VARILLA", label: "Varilla" },
  { id: "ROLL", label: "Rollo" },
  { id: "BOX", label: "Caja" },
  { id: "LT", label: "Litro" },
];
