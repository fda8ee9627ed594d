/*
 * Picks the starting products of a new store by its business type. The tenant's id goes to
 * whichever catalog builder is chosen, while the bakery branch starts from the demo bakery's
 * products and has them copied for the tenant.
 */
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { copyProducts } from "../stores/copyProducts";
import { autoPartsDemoCatalog } from "./autoPartsDemoCatalog";
import { demoBakeryProducts } from "./demoBakeryProducts";
import { demoBakeryId } from "./demoStoreIds";
import { generalStoreDemoCatalog } from "./generalStoreDemoCatalog";
import { groceryDemoCatalog } from "./groceryDemoCatalog";
import { hardwareDemoCatalog } from "./hardwareDemoCatalog";

/** What a new store can start with. */
export function sampleProducts({ id, businessType }: Tenant): Product[] {
  if (businessType === "PANADERIA") {
    // The products are built under the demo bakery's id first, and copyProducts receives the new
    // store's id as the target. The callback answers with the product's own currentStock instead
    // of a fixed number such as 0.
    return copyProducts(demoBakeryProducts(demoBakeryId), id, ({ currentStock }) => currentStock);
  }
  if (businessType === "FERRETERIA") return hardwareDemoCatalog(id);
  if (businessType === "MECANICA") return autoPartsDemoCatalog(id);
  if (businessType === "GENERAL") return generalStoreDemoCatalog(id);
  // Reached by every business type not compared above, so a type added later starts with the
  // grocery catalog until it gets its own branch.
  return groceryDemoCatalog(id);
}
