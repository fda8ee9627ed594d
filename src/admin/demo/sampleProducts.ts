import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { autoPartsDemoCatalog } from "./autoPartsDemoCatalog";
import { generalStoreDemoCatalog } from "./generalStoreDemoCatalog";
import { groceryDemoCatalog } from "./groceryDemoCatalog";
import { hardwareDemoCatalog } from "./hardwareDemoCatalog";

/** What a new store that is no bakery can start with. */
export function sampleProducts({ id, businessType }: Tenant): Product[] {
  if (businessType === "FERRETERIA") return hardwareDemoCatalog(id);
  if (businessType === "MECANICA") return autoPartsDemoCatalog(id);
  if (businessType === "GENERAL") return generalStoreDemoCatalog(id);
  return groceryDemoCatalog(id);
}
