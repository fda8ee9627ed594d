import type { SupabaseClient } from "@supabase/supabase-js";
import { expect, test } from "vitest";
import { type CatalogPackItem, catalogPacks } from "#catalog/packs/catalogPackRules";
import { CatalogPackService } from "#catalog/packs/catalogPackService";
import type { BackendClient } from "#core/device/backendClient";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { openShop, signInPlatformOwner } from "../../../testing/backend/testShop";
import { fillCatalogPacks } from "./fillCatalogPacks";

const serviceFor = (client: SupabaseClient) =>
  new CatalogPackService(client as unknown as BackendClient);

describeBackend("Base catalogue", (backend) => {
  const openPlatform = async () => serviceFor(await signInPlatformOwner(backend()));

  const addItem = (item: Partial<CatalogPackItem> & { readonly pack: string }) =>
    backend().database.query(
      `insert into catalog_pack_items (id, pack, name, category, unit, price, barcode, barcode_verified)
      values ($1, $2, $3, 'Prueba', 'UND', 1, $4, $5)`,
      [
        crypto.randomUUID(),
        item.pack,
        item.name ?? "Artículo",
        item.barcode ?? null,
        item.barcodeVerified ?? false,
      ],
    );

  test("every trade finds its usual products, at prices that leave something", async () => {
    const { till } = await openShop(backend());
    const packs = serviceFor(backend().connect(till));
    for (const { id } of catalogPacks) {
      const items = await packs.listItems(id);
      expect(items.length, id).toBeGreaterThanOrEqual(id === "PE_BAKERY" ? 27 : 40);
      expect(new Set(items.map(({ name }) => name)).size, id).toBe(items.length);
      const odd = items.filter(
        ({ price, costPrice, barcode, image }) => costPrice >= price || barcode || image,
      );
      expect(odd, id).toEqual([]);
    }
    expect(await packs.listItems("PE_HARDWARE")).toHaveLength(100);
  });

  test("what the platform deletes doesn't come back with the next start", async () => {
    const packs = await openPlatform();
    const [first] = await packs.listItems("PE_BOOKSTORE");
    await packs.deleteItem(first?.id ?? "");
    await fillCatalogPacks(backend().database, false);
    expect(await packs.listItems("PE_BOOKSTORE")).not.toContainEqual(first);
    await expect(packs.deleteItem(first?.id ?? "")).rejects.toThrow(
      "No se pudo eliminar el producto: la nube no lo borro.",
    );
  });

  test("the platform's owner adds, changes and publishes items", async () => {
    const packs = await openPlatform();
    const pack = "PRUEBA-1";
    const item = { pack, name: ' Tubo 1/2" ', category: " ", unit: "UND", price: 2.5 };
    const created = await packs.createItem(item);
    expect(created).toMatchObject({
      id: expect.stringMatching(/^PRUEBA-1-[0-9a-f-]{36}$/),
      name: 'Tubo 1/2"',
      category: "General",
      costPrice: 0,
      barcode: null,
      barcodeVerified: false,
    });

    const tooHigh = { price: 357_112_104_567_890 };
    await expect(packs.createItem({ ...item, ...tooHigh })).rejects.toThrow("demasiado alto");
    await expect(packs.updateItem(created.id, tooHigh)).rejects.toThrow("demasiado alto");

    const patch = { barcode: "7751234567892", barcodeVerified: true, barcodeSource: "MANUAL" };
    await packs.updateItem(created.id, patch);
    expect(await packs.listItems(pack)).toEqual([{ ...created, ...patch }]);
    expect(await packs.findByCode(patch.barcode)).toEqual({ id: created.id, name: created.name });
    expect(await packs.findByCode("775")).toBeUndefined();
    expect(await packs.listFields(pack, ["id", "barcodeVerified"])).toEqual([
      { id: created.id, barcodeVerified: true },
    ]);
    await packs.updateItem(created.id, { image: "data:image/webp;base64,AA", barcode: null });
    expect(await packs.readImage(created.id)).toBe("data:image/webp;base64,AA");

    await addItem({ pack: "PRUEBA-2", barcode: "7751234567892" });
    await expect(packs.updateItem(created.id, patch)).rejects.toThrow(/catalogo: .*duplicate/);
    await expect(packs.createItem({ ...item, price: -1 })).rejects.toThrow("no es válido");
    await expect(packs.updateItem("otro", { name: "x" })).rejects.toThrow(
      "No se pudo guardar el producto del catalogo: la nube no lo guardo.",
    );
  });

  test("verified codes reach the products that have none of their own, in every store", async () => {
    const { store, branch, till, admin } = await openShop(backend(), { branches: 1 });
    const pack = `PRUEBA-${store}`;
    const codes = ["7751234567892", "7751234567885", "012345678905", "7751234567878"];
    await backend().database.query("delete from catalog_pack_items where barcode is not null");
    for (const [index, barcode] of codes.entries())
      await addItem({ pack, name: `Café  N° ${index}`, barcode, barcodeVerified: true });
    await addItem({ pack, name: "Sin confirmar", barcode: "7751234567861" });

    const products: Record<string, object> = {
      "1-empty": { name: "cafe n° 0", barcode: null, currentStock: 7 },
      "2-same-name": { name: "CAFÉ N° 0", barcode: "" },
      "3-wrong-digit": { name: "Café n° 1", barcode: "7751234567881" },
      // Its code is a packaging's of another product, read with a zero in front.
      "4-taken": { name: "Café n° 2", barcode: "7750000000014" },
      "5-owner": { name: "Saco", barcode: null, packagings: [{ barcode: "0012345678905" }] },
      "6-real": { name: "Café n° 3", barcode: "7751234567854" },
      "7-own": { name: "Café n° 3", barcode: "CAFE-3" },
      "8-unverified": { name: "Sin confirmar", barcode: null },
    };
    for (const [id, product] of Object.entries(products))
      await backend().addRecord(store, "products", { id, tenantId: store, ...product });
    await backend().addRecord(branch, "products", { id: "b", name: "Café N° 1", barcode: null });

    await expect(serviceFor(admin).applyVerifiedBarcodes(store, pack)).rejects.toThrow(
      "Solo la plataforma",
    );
    const packs = await openPlatform();
    expect(await packs.applyVerifiedBarcodes(store, pack)).toBe(3);
    expect(await packs.applyVerifiedBarcodes(store, pack)).toBe(0);

    const { data } = await backend()
      .connect(till)
      .from("sync_records")
      .select("id, data")
      .eq("entity", "products");
    const codeOf = Object.fromEntries((data ?? []).map((row) => [row.id, row.data.barcode]));
    expect(codeOf).toEqual({
      "1-empty": codes[0],
      "2-same-name": "",
      "3-wrong-digit": codes[1],
      "4-taken": "7750000000014",
      "5-owner": null,
      "6-real": "7751234567854",
      "7-own": "CAFE-3",
      "8-unverified": null,
      b: codes[1],
    });
    expect(data?.find(({ id }) => id === "1-empty")?.data.currentStock).toBe(7);
  });
});
