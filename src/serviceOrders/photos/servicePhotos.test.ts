import { beforeEach, expect, test } from "vitest";
import type { ImageCodec } from "#catalog/photos/browserImageCodec";
import { arrivalNotes } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ServicePhotoRow } from "#core/db/records/servicePhoto";
import { heldRows } from "#core/sync/heldRows";
import { purgeStoreData } from "#core/sync/purgeStoreData";
import { serviceScope, testServiceOrder } from "../../../testing/serviceRecords";
import { openTestDatabase } from "../../../testing/testDatabase";
import { prepareServicePhoto } from "./prepareServicePhoto";
import { currentPhotos } from "./servicePhotoRules";
import { ServicePhotoStore } from "./servicePhotoStore";
import type { ServicePhotoTransport } from "./servicePhotoTransport";

const actor = { actorId: "user-1", now: "2026-07-02T16:00:00.000Z" };
const photo = (id: string, size = 3) => ({ id, blob: new Blob(["x".repeat(size)]) });

/** A server with what it keeps; `isDown` breaks the line. */
class TestServer implements ServicePhotoTransport {
  readonly kept = new Map<string, Blob>();
  requests = 0;
  isDown = false;
  /** Happens while an upload is on its way. */
  meanwhile = async () => {};

  private reach() {
    this.requests += 1;
    if (this.isDown) throw new TypeError("Failed to fetch");
  }
  async upload({ id }: { id: string }, picture: Blob) {
    this.reach();
    await this.meanwhile();
    this.kept.set(id, picture);
    return true;
  }
  async download({ id }: { id: string }) {
    this.reach();
    return this.kept.get(id) ?? null;
  }
  async remove({ id }: { id: string }) {
    this.reach();
    this.kept.delete(id);
    return true;
  }
}

let db: LocalDatabase;
let server: TestServer;
let photos: ServicePhotoStore;
beforeEach(async () => {
  db = openTestDatabase();
  server = new TestServer();
  photos = new ServicePhotoStore(db, server);
  await db.serviceOrders.add(testServiceOrder());
});

const add = (id: string, size?: number) =>
  photos.addPhoto(serviceScope, "repair-1", photo(id, size), actor);
const remove = (id: string) => photos.removePhoto(serviceScope, "repair-1", id, actor);
const sync = () => photos.syncPhotos(serviceScope);
const shown = async () => currentPhotos(await db.serviceOrderEvents.toArray()).length;

test("a photo waits here until the server has it, and goes there too when it is removed", async () => {
  await add("front", 1_000_000);
  server.isDown = true;
  expect(await sync()).toEqual({ uploaded: 0, removed: 0, pending: 1 });
  server.isDown = false;
  expect(await sync()).toEqual({ uploaded: 1, removed: 0, pending: 0 });
  expect(server.kept.get("front")?.size).toBe(1_000_000);
  const { requests } = server;
  expect(await sync()).toEqual({ uploaded: 0, removed: 0, pending: 0 });
  expect(server.requests).toBe(requests);

  await remove("front");
  expect(await photos.getPhoto(serviceScope, "repair-1", "front")).toBeNull();
  expect(await sync()).toEqual({ uploaded: 0, removed: 1, pending: 0 });
  expect([server.kept.size, await db.servicePhotos.count()]).toEqual([0, 0]);
});

test("a photo that the server won't take stays here, and people hear why", async () => {
  await add("front");
  server.meanwhile = async () => {
    throw new Error("No hay espacio.");
  };
  expect(await sync()).toEqual({ uploaded: 0, removed: 0, pending: 1 });
  expect(heldRows(db).message).toBe("1 foto no subio: No hay espacio.");
  server.meanwhile = async () => {};
  expect(await sync()).toEqual({ uploaded: 1, removed: 0, pending: 0 });
  expect(heldRows(db).message).toBeNull();
});

test("what was never sent leaves without a word to the server", async () => {
  await add("front");
  await remove("front");
  await sync();
  expect(server.requests).toBe(0);
});

test("a photo that is removed while it is being sent doesn't stay at the server, however long that takes", async () => {
  await add("front");
  server.meanwhile = async () => {
    await remove("front");
    server.isDown = true;
  };
  expect(await sync()).toEqual({ uploaded: 0, removed: 0, pending: 1 });
  server.isDown = false;
  expect(await sync()).toEqual({ uploaded: 0, removed: 1, pending: 0 });
  expect(server.kept.size).toBe(0);
});

test("refuses what is too heavy, a seventh photo, and changes of a closed order", async () => {
  await expect(add("heavy", 1_000_001)).rejects.toThrow("La foto pesa demasiado. Toma otra.");
  for (const id of ["a", "b", "c", "d", "e", "f"]) await add(id);
  await expect(add("g")).rejects.toThrow("La orden ya tiene 6 fotos");
  await remove("a");
  await add("g");
  expect(await shown()).toBe(6);
  await expect(remove("a")).rejects.toThrow("La foto no es de esta orden");
  await db.serviceOrders.update("repair-1", { status: "ENTREGADO" });
  await expect(add("h")).rejects.toThrow("Una orden cerrada no recibe fotos");
  await expect(remove("b")).rejects.toThrow("Una orden cerrada no cambia sus fotos");
});

test("another till gets a photo when somebody looks at it, and drops it when it was removed elsewhere", async () => {
  await add("front");
  await sync();
  const events = await db.serviceOrderEvents.toArray();
  const other = openTestDatabase();
  await other.serviceOrders.add(testServiceOrder());
  await other.serviceOrderEvents.bulkAdd(events);
  const otherPhotos = new ServicePhotoStore(other, server);
  const look = () => otherPhotos.getPhoto(serviceScope, "repair-1", "front");

  server.isDown = true;
  expect(await look()).toBeNull();
  server.isDown = false;
  expect((await look())?.size).toBe(3);
  server.isDown = true;
  expect((await look())?.size).toBe(3);

  server.isDown = false;
  await remove("front");
  const news = (await db.serviceOrderEvents.toArray()).slice(events.length - 1);
  await other.appMeta.bulkPut(arrivalNotes("serviceOrderEvents", news as never));
  expect(await otherPhotos.syncPhotos(serviceScope)).toMatchObject({ removed: 1 });
  expect([await other.servicePhotos.count(), await other.appMeta.count()]).toEqual([0, 0]);
});

test("the photos of a store that was closed leave the device with its records", async () => {
  await add("front");
  await purgeStoreData(db, [serviceScope.tenantId]);
  expect(await db.servicePhotos.count()).toBe(0);
});

test("two passes at once send a photo once", async () => {
  await add("front");
  await Promise.all([sync(), sync()]);
  expect(server.requests).toBe(1);
});

const codec = (width: number, height: number, bytesAt: (quality: number) => number) => {
  const seen: unknown[] = [];
  const fake: ImageCodec = {
    decode: async () => ({
      size: { width, height },
      source: {} as CanvasImageSource,
      close: () => seen.push("closed"),
    }),
    async encodeJpeg(_source, size, quality) {
      seen.push([size.width, size.height, quality]);
      return new Blob(["x".repeat(bytesAt(quality))]);
    },
  };
  return { fake, seen };
};

test("a picture of the camera becomes small, by its size first and then by its quality", async () => {
  const { fake, seen } = codec(4000, 3000, (quality) => (quality > 0.7 ? 1_000_001 : 900_000));
  expect((await prepareServicePhoto(new Blob(["x"]), fake)).size).toBe(900_000);
  expect(seen).toEqual([[1280, 960, 0.8], [1280, 960, 0.65], "closed"]);
  const small = codec(1000, 800, () => 10);
  await prepareServicePhoto(new Blob(["x"], { type: "image/heic" }), small.fake);
  expect(small.seen[0]).toEqual([1000, 800, 0.8]);
});

test("says why a picture can't be taken", async () => {
  const { fake } = codec(4000, 3000, () => 1_000_001);
  const gif = new Blob(["x"], { type: "image/gif" });
  await expect(prepareServicePhoto(gif, fake)).rejects.toThrow(
    "Elige una foto (JPEG, PNG o WebP).",
  );
  await expect(prepareServicePhoto(new Blob(["x"]), fake)).rejects.toThrow(
    "La foto sigue muy pesada. Toma otra con menos detalle.",
  );
});

test("the row of a photo that was sent waits for nothing", async () => {
  await add("front");
  await sync();
  const row: ServicePhotoRow | undefined = await db.servicePhotos.get("front");
  expect(row).not.toHaveProperty("isWaiting");
  expect(row?.uploadedAt).toBeDefined();
});
