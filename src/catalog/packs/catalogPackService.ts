import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { toCamelKeys, toSnakeCase, toSnakeKeys } from "#core/device/keyCase";
import { generateUuid } from "#core/uuid";
import { type CatalogPackItem, defaultCatalogPack, type ListedPackItem } from "./catalogPackRules";

type NewPackItem = Pick<CatalogPackItem, "pack" | "name" | "category" | "unit" | "price">;

const fieldsWithoutPhoto: readonly (keyof ListedPackItem)[] = [
  ...(["id", "pack", "name", "category", "unit", "price", "costPrice"] as const),
  ...(["barcode", "barcodeVerified", "barcodeSource"] as const),
  ...(["suggestedBarcode", "suggestedName", "suggestedSource", "suggestedMatch"] as const),
  ...(["hasImage", "imageSource", "sunatProductCode", "isProducedInHouse"] as const),
];

const tableName = "catalog_pack_items";
const packPageSize = 100;

/**
 * The platform's lists of typical products. They stay in the backend, shared by all businesses: nothing here works
 * without connection.
 */
export class CatalogPackService {
  constructor(private readonly backend: Pick<BackendClient, "from" | "rpc"> = backendClient) {}

  /** Every item of a pack, whole. Pictures weigh up to 56 kB each: whoever only compares asks for `listFields`. */
  listItems(pack: string = defaultCatalogPack): Promise<CatalogPackItem[]> {
    return this.readPack<CatalogPackItem>(pack, "*");
  }

  /** Every item of a pack with all but its picture: a long list weighs 100 times less. */
  listWithoutPhotos(pack: string): Promise<ListedPackItem[]> {
    return this.listFields(pack, fieldsWithoutPhoto);
  }

  /** Every item of a pack, with nothing but these fields of it. */
  listFields<Field extends keyof CatalogPackItem>(
    pack: string,
    fields: readonly Field[],
  ): Promise<Pick<CatalogPackItem, Field>[]> {
    return this.readPack(pack, fields.map(toSnakeCase).join(","));
  }

  /** The item of any pack that carries this code. */
  async findByCode(barcode: string): Promise<Pick<CatalogPackItem, "id" | "name"> | undefined> {
    const { data, error } = await this.backend
      .from(tableName)
      .select("id,name")
      .eq("barcode", barcode);
    if (error) throw new Error(`No se pudo leer el catalogo base: ${error.message}`);
    return parseItems<Pick<CatalogPackItem, "id" | "name">>(data)[0];
  }

  /** The picture of one item as a data URL, or null when it has none. */
  async readImage(id: string): Promise<string | null> {
    const { data, error } = await this.backend.from(tableName).select("image").eq("id", id);
    if (error) throw new Error(`No se pudo leer el catalogo base: ${error.message}`);
    const [item] = parseItems<CatalogPackItem>(data);
    return item?.image ?? null;
  }

  private async readPack<Item>(pack: string, columns: string): Promise<Item[]> {
    const items: Item[] = [];
    for (let offset = 0; ; offset += packPageSize) {
      const { data, error } = await this.backend
        .from(tableName)
        .select(columns)
        .eq("pack", pack)
        .order("category")
        .order("name")
        .order("id")
        .range(offset, offset + packPageSize - 1);
      if (error) throw new Error(`No se pudo leer el catalogo base: ${error.message}`);
      const page = parseItems<Item>(data);
      items.push(...page);
      if (page.length < packPageSize) return items;
    }
  }

  async updateItem(id: string, patch: Partial<Omit<CatalogPackItem, "id">>): Promise<void> {
    const problem = "No se pudo guardar el producto del catalogo: ";
    const { data, error } = await this.backend
      .from(tableName)
      .update(Object(toSnakeKeys(patch)))
      .eq("id", id)
      .select("id");
    if (error) throw new Error(problem + error.message);
    if (data.length === 0) throw new Error(`${problem}la nube no lo guardo.`);
  }

  async createItem({ pack, name, category, unit, price }: NewPackItem): Promise<CatalogPackItem> {
    const { data, error } = await this.backend
      .from(tableName)
      .insert({
        id: `${pack}-${generateUuid()}`,
        pack,
        name: name.trim(),
        category: category.trim() || "General",
        unit,
        price,
      })
      .select();
    const [created] = parseItems<CatalogPackItem>(data);
    if (created) return created;
    const reason = error?.message ?? "la nube no lo guardo.";
    throw new Error(`No se pudo agregar el producto al catalogo: ${reason}`);
  }

  async deleteItem(id: string): Promise<void> {
    const { data, error } = await this.backend.from(tableName).delete().eq("id", id).select("id");
    if (error) {
      throw new Error(`No se pudo eliminar el producto del catalogo: ${error.message}`);
    }
    if (data.length === 0) {
      throw new Error("No se pudo eliminar el producto: la nube no lo borro.");
    }
  }

  /**
   * Gives the pack's verified codes to the products of a business that have none, or a made-up one. Answers how many
   * changed; they come to the devices with the next sync.
   */
  async applyVerifiedBarcodes(
    tenantId: TenantId,
    pack: string = defaultCatalogPack,
  ): Promise<number> {
    const parameters = { p_tenant_id: tenantId, p_pack: pack };
    const { data, error } = await this.backend.rpc("platform_apply_pack_barcodes", parameters);
    if (error) throw new Error(error.message);
    return Number(data ?? 0);
  }
}

/** What the backend doesn't fill in costs 0, and some of its kind send amounts as text. */
function parseItems<Item>(rows: unknown): Item[] {
  if (!Array.isArray(rows)) return [];
  return rows.map((row) => {
    const item = Object(toCamelKeys(row));
    for (const field of ["price", "costPrice"]) {
      if (field in item) item[field] = Number(item[field] ?? 0);
    }
    return item;
  });
}
