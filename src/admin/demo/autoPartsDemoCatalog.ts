/*
 * Holds the sample stock of an auto-parts shop as a table by category and turns it into product
 * records for a store. The table is flattened and numbered once, when the module loads, and the
 * resulting rows are shared by later calls. A call to the catalog drops the number from those rows
 * and hands the rest to demoProducts, which adds ids, timestamps and defaults, so two calls give
 * separate records with different ids. The catalog may name the rows above their declaration
 * because it reads them when it is called, after the module has loaded.
 */
import type { Product } from "#core/db/records/product";
import { type CodedDemoItem, codedDemoRows, demoProducts } from "./demoProduct";

/** What an auto-parts shop sells. */
export const autoPartsDemoCatalog = (storeId: Product["tenantId"], stock = 0): Product[] =>
  demoProducts(
    storeId,
    autoPartsDemoRows.map(({ code: _code, ...item }) => item),
    { currentStock: stock },
  );

/**
 * Columns are name, price, cost, unit and brand. Price and cost are both plain numbers, so the
 * compiler won't notice if they are swapped. Numbering runs on across categories: the first oil is
 * "001", the twelfth "012", and the first filter "013". A row put in the middle therefore shifts
 * the code of those after it. Category keys keep their written order because none of them looks
 * like an integer. The catalog test fixes 55 rows, 48 in UND and 7 in BOX, with 32 brands, and
 * wants cost below price with at most two decimals, so a changed row may need changed counts
 * there.
 */
export const autoPartsDemoRows: readonly CodedDemoItem[] = codedDemoRows({
  "Lubricantes y Aceites": [
    ["Aceite de motor sintético 5W-30 galón 4 L", 185, 145, "UND", "CASTROL"],
    ["Aceite de motor semisintético 10W-40 galón 4 L", 138, 108, "UND", "MOBIL"],
    ["Aceite de motor mineral 20W-50 galón 4 L", 98, 76, "UND", "SHELL"],
    ["Aceite de motor mineral 25W-60 galón 4 L", 92, 71, "UND", "VISTONY"],
    ["Aceite de motor sintético 5W-30 botella 1 L", 52, 39, "UND", "CASTROL"],
    ["Aceite para moto 4T 20W-50 botella 1 L", 32, 24, "UND", "MOTUL"],
    ["Aceite para moto 2T botella 1 L", 28, 20.5, "UND", "MOTUL"],
    ["Aceite de transmisión 80W-90 botella 1 L", 30, 22, "UND", "VISTONY"],
    ["Aceite hidráulico ATF botella 1 L", 34, 25, "UND", "MOBIL"],
    ["Grasa multiuso de litio pote 500 g", 24, 17, "UND", "VISTONY"],
    ["Aceite diésel 15W-40 galón 4 L", 125, 97, "UND", "SHELL"],
    ["Aflojatodo aerosol 311 ml", 22, 15.5, "UND", "WD-40"],
  ],
  "Filtros Automotrices": [
    ["Filtro de aceite Toyota Yaris", 25, 17, "UND", "BOSCH"],
    ["Filtro de aceite Hyundai Accent", 24, 16, "UND", "MANN"],
    ["Filtro de aceite Kia Rio", 24, 16, "UND", "MANN"],
    ["Filtro de aire Toyota Yaris", 38, 26, "UND", "SAKURA"],
    ["Filtro de aire Nissan Sentra", 42, 29, "UND", "SAKURA"],
    ["Filtro de aire Toyota Hilux", 58, 41, "UND", "SAKURA"],
    ["Filtro de cabina con carbón activado universal", 45, 31, "UND", "BOSCH"],
    ["Filtro de combustible diésel Toyota Hilux", 75, 54, "UND", "WIX"],
    ["Filtro de gasolina universal en línea", 12, 7.5, "UND", "WIX"],
  ],
  "Sistema de Frenos": [
    ["Pastillas de freno delanteras Toyota Yaris juego", 95, 68, "BOX", "BREMBO"],
    ["Pastillas de freno delanteras Hyundai Accent juego", 88, 62, "BOX", "FRASLE"],
    ["Pastillas de freno traseras Nissan Sentra juego", 92, 65, "BOX", "FRASLE"],
    ["Zapatas de freno traseras Toyota Yaris juego", 85, 60, "BOX", "FRASLE"],
    ["Disco de freno delantero Toyota Yaris", 165, 122, "UND", "BREMBO"],
    ["Disco de freno delantero Kia Rio", 158, 117, "UND", "BREMBO"],
    ["Líquido de frenos DOT 4 botella 500 ml", 26, 18, "UND", "ATE"],
    ["Limpiador de frenos aerosol 500 ml", 24, 16.5, "UND", "LIQUI MOLY"],
  ],
  "Encendido y Electrico": [
    ["Batería 13 placas 12 V 60 Ah", 390, 318, "UND", "ETNA"],
    ["Batería 11 placas 12 V 45 Ah", 315, 255, "UND", "CAPSA"],
    ["Bujías de níquel juego de 4", 60, 42, "BOX", "NGK"],
    ["Bujías de iridio juego de 4", 180, 136, "BOX", "DENSO"],
    ["Cables de bujía Toyota Corolla juego", 98, 70, "BOX", "NGK"],
    ["Faro halógeno H4 60/55 W", 18, 11.5, "UND", "OSRAM"],
    ["Foco LED H7 6000 K", 65, 44, "UND", "PHILIPS"],
    ["Relé universal 12 V 5 pines", 12, 7.5, "UND", "HELLA"],
    ["Bobina de encendido Hyundai Accent", 145, 106, "UND", "DELPHI"],
  ],
  "Refrigeracion y Quimicos": [
    ["Refrigerante verde galón 4 L", 42, 30, "UND", "PRESTONE"],
    ["Refrigerante rojo concentrado galón 4 L", 68, 50, "UND", "PRESTONE"],
    ["Agua destilada galón 4 L", 10, 6.5, "UND", "VISTONY"],
    ["Bomba de agua Toyota Yaris", 135, 99, "UND", "AISIN"],
    ["Termostato Nissan Sentra", 48, 33, "UND", "GATES"],
    ["Limpiador de inyectores frasco 300 ml", 32, 22, "UND", "LIQUI MOLY"],
    ["Limpiador de carburador aerosol 300 ml", 20, 13.5, "UND", "ABRO"],
    ["Silicona gris para empaques tubo 85 g", 16, 10, "UND", "ABRO"],
  ],
  "Suspension y Transmision": [
    ["Amortiguador delantero Toyota Yaris", 210, 158, "UND", "KYB"],
    ["Amortiguador trasero Hyundai Accent", 175, 131, "UND", "MONROE"],
    ["Rótula inferior Nissan Sentra", 68, 47, "UND", "555"],
    ["Faja de distribución Toyota Hilux", 115, 83, "UND", "GATES"],
    ["Kit de embrague Toyota Yaris", 365, 285, "UND", "EXEDY"],
  ],
  "Accesorios y Taller": [
    ["Plumilla limpiaparabrisas 20 pulgadas", 22, 14, "UND", "BOSCH"],
    ["Gata hidráulica tipo botella 2 t", 95, 69, "UND", "TRUPER"],
    ["Cable para pasar corriente 400 A", 55, 38, "UND", "TRUPER"],
    ["Ambientador colgante para auto", 10, 6, "UND", "LITTLE TREES"],
  ],
});
