import { barcodedDemoItems, demoProducts } from "#admin/demo/demoProduct";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";

/** What a bakery usually sells, for a store that has no products yet. It comes with the application. */
export const bakerySeedProducts = (storeId: TenantId, stock: number): Product[] =>
  demoProducts(storeId, bakerySeedItems, { currentStock: stock, isProducedInHouse: true });

export const bakerySeedItems = barcodedDemoItems({
  Panes: [
    ["7750201001010", "Pan Frances Tradicional Crujiente", 0.4, 0.18, "UND"],
    ["7750201001027", "Pan Ciabatta Rustico al Horno", 0.5, 0.22, "UND"],
    ["7750201001034", "Pan de Yema Especial con Ajonjoli", 0.5, 0.22, "UND"],
    ["7750201001041", "Pan Integral con Semillas de Linaza", 0.6, 0.26, "UND"],
    ["7750201001058", "Pan Colisa de Manteca Suave", 0.5, 0.22, "UND"],
    ["7750201001065", "Pan Baguette Artesanal 250g", 3.5, 1.6, "UND"],
    ["7750201001096", "Pan Pita Blanco Paquete 6 unidades", 4.5, 2.5, "PQTE"],
    ["7750201001102", "Pan de Molde Blanco Artesanal 500g", 6.5, 3.8, "UND"],
    ["7750201001119", "Pan de Molde Integral con Granos 500g", 7.5, 4.2, "UND"],
  ],
  "Pan Dulce": [
    ["7750201001072", "Pan Chancay Dulce con Anis", 0.5, 0.22, "UND"],
    ["7750201001089", "Pan Cachito de Mantequilla", 0.6, 0.28, "UND"],
  ],
  Bocaditos: [
    ["7750202002016", "Empanada Tradicional de Carne", 4.5, 2.2, "UND"],
    ["7750202002023", "Empanada Clasica de Pollo", 4.5, 2.2, "UND"],
    ["7750202002030", "Pastel de Acelga Horneado", 5, 2.4, "UND"],
    ["7750202002047", "Quiche Lorraine Jamon y Queso", 6, 2.8, "UND"],
    ["7750202002054", "Enrollado de Hot Dog con Masa de Hojaldre", 3.5, 1.7, "UND"],
    ["7750202002061", "Croissant Horneado con Jamon y Queso", 6.5, 3.2, "UND"],
  ],
  Pasteleria: [
    ["7750203003013", "Alfajor Artesanal con Manjarblanco", 3, 1.3, "UND"],
    ["7750203003020", "Milhojas Crocante con Manjarblanco", 4.5, 2, "UND"],
    ["7750203003037", "Torta de Chocolate Humeda Porcion", 7.5, 3.5, "UND"],
    ["7750203003044", "Torta Tres Leches Clasica Porcion", 7.5, 3.6, "UND"],
    ["7750203003051", "Cheesecake Horneado con Fresa Porcion", 8.5, 4.2, "UND"],
    ["7750203003068", "Queque Casero de Vainilla con Chispas Tajada", 3.5, 1.5, "UND"],
    ["7750203003075", "Pionono Enrollado con Manjarblanco Porcion", 4, 1.8, "UND"],
    ["7750203003082", "Tartaleta de Manzana con Crema Pastelera", 5.5, 2.5, "UND"],
    ["7750203003099", "Pionono Entero Relleno 800g", 22, 11.5, "UND"],
    ["7750203003105", "Torta Entera de Chocolate 1 Kg (8 Porciones)", 48, 24, "UND"],
  ],
});
