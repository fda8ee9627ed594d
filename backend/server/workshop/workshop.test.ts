/*
 * Plays tills, a waiter's phone and the platform's owner against a running test backend, and
 * checks what they get of unlock keys and repair photos. Most requests go over HTTP to the service
 * routes, while UnlockKeys and PhotoFiles are called directly where another sealing secret or a
 * starting server has to be played. The backend is started once and shared, so each test adds
 * businesses of its own, and the same order and photo ids can come back in several tests.
 */
import { randomUUID } from "node:crypto";
import { existsSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  deviceHeaders,
  startTestBackend,
  type TestBackend,
  type TestDevice,
} from "../../../testing/backend/testBackend";
import { signInByCode } from "../../../testing/backend/testShop";
import { SealedTexts } from "../billing/sealedTexts";
import { PhotoFiles } from "./photoFiles";
import { UnlockKeys } from "./unlockKeys";

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

/**
 * The first three bytes are the ones that the PUT route looks for. With the filling it has 50,003
 * bytes, well under the route's limit of 1,000,000.
 */
const photo = Buffer.concat([Buffer.from([0xff, 0xd8, 0xff]), Buffer.alloc(50_000, 7)]);

/** As a till asks, with the store that it names. */
async function openTill(store: string, headers: Record<string, string> = {}) {
  const device = await backend.addDevice(store);
  // The passed headers come last and win: a device added to one store can so name another one in
  // x-tenant-id.
  const identity = { "x-tenant-id": store, ...deviceHeaders(device), ...headers };
  // Only undefined leaves the body out. An empty string is still handed over as a body, which the
  // refusals below need.
  const ask = (method: string, path: string, body?: string | Buffer) =>
    fetch(`${backend.url}/api/service/${path}`, {
      method,
      headers: identity,
      ...(body !== undefined && { body: typeof body === "string" ? body : new Uint8Array(body) }),
    });
  return { device, ask };
}

test("all tills of a store get one key, which lies sealed in the database", async () => {
  const [store = "", branch = ""] = await backend.addBusiness({ branches: 1 });
  const [one, other, elsewhere] = [
    await openTill(store),
    await openTill(store),
    await openTill(branch),
  ];
  // Both tills ask at once while the store has no key yet. Whichever insert comes second does
  // nothing on the conflict, and both then read the same stored row.
  const answers = await Promise.all([one, other].map(({ ask }) => ask("POST", "unlock-key", "{}")));
  expect(answers[0]?.headers.get("cache-control")).toBe("no-store");
  const [key, same] = await Promise.all(answers.map((answer) => answer.json()));
  expect(same).toEqual(key);
  expect(Buffer.from(key.key, "base64")).toHaveLength(32);
  expect(await (await elsewhere.ask("POST", "unlock-key", "{}")).json()).not.toEqual(key);

  const [stored] = await backend.database.query<{ sealed_key: string }>(
    "select sealed_key from private.unlock_keys where tenant_id = $1",
    [store],
  );
  expect(stored?.sealed_key).not.toContain(key.key);
  // Opens the stored key with a secret other than the backend's, as if the file that protects it
  // had been replaced. keyOf needs a transaction, so it gets the connection of one.
  const keyOf = (secret: string) =>
    backend.database.transaction((connection) =>
      new UnlockKeys(new SealedTexts(secret)).keyOf(connection, store),
    );
  const afterLoss = await keyOf("another file");
  expect(afterLoss.key).not.toBe(key.key);
  // The first call wrote a new key sealed with this secret. The second can open it and must return
  // it, or each request would make the codes noted before unreadable.
  expect(await keyOf("another file")).toEqual(afterLoss);
});

/** What a till writes into the order's history when somebody takes the photo off it. */
const addRemoval = (tenantId: string, orderId: string, photoId: string) =>
  backend.addRecord(tenantId, "serviceOrderEvents", {
    id: randomUUID(),
    ...{ tenantId, orderId, kind: "PHOTO", payload: { photoId, removed: true } },
  });

test("a photo is kept once, shown to the business's tills, and removed", async () => {
  const [store = "", branch = ""] = await backend.addBusiness({ branches: 1 });
  // The second device belongs to the branch but names the main store, so its read rests on the
  // rights that the database gives it there.
  const [till, other] = [await openTill(store), await openTill(branch, { "x-tenant-id": store })];
  const path = `photos/${store}/orden-1/foto-1`;
  expect((await till.ask("GET", path)).status).toBe(404);
  expect((await till.ask("PUT", path, photo)).status).toBe(204);
  // It begins like a JPEG and so passes the route's check. The answer is 204 as well, but the file
  // that is there stays, as the comparison below shows.
  const later = Buffer.concat([photo, Buffer.from("retocada")]);
  expect((await till.ask("PUT", path, later)).status).toBe(204);

  const shown = await other.ask("GET", path);
  expect(shown.headers.get("content-type")).toBe("image/jpeg");
  expect(shown.headers.get("cache-control")).toBe("private, no-store");
  expect(Buffer.from(await shown.arrayBuffer()).equals(photo)).toBe(true);

  // This has to come before the DELETE, which is answered with 409 until the order's history tells
  // of the removal.
  await addRemoval(store, "orden-1", "foto-1");
  expect((await till.ask("DELETE", path)).status).toBe(204);
  // A repeated DELETE finds no file, takes 0 off the noted size and succeeds, so a till that
  // missed the first answer can ask again.
  expect((await till.ask("DELETE", path)).status).toBe(204);
  expect((await till.ask("GET", path)).status).toBe(404);
});

test("nobody exchanges a photo: it goes only once the order tells who removed it, and its id with it", async () => {
  const [store = ""] = await backend.addBusiness();
  const { ask } = await openTill(store);
  const path = `photos/${store}/orden-1/foto-1`;
  await ask("PUT", path, photo);
  // One removal names another photo of the same order, the other one the same photo id in another
  // order. Neither may free this photo, since the order and the photo must both match.
  for (const [order, id] of [
    ["orden-1", "foto-2"],
    ["orden-2", "foto-1"],
  ] as const) {
    await addRemoval(store, order, id);
  }
  const refused = await ask("DELETE", path);
  expect([refused.status, (await refused.json()).error]).toEqual([
    409,
    expect.stringContaining("es parte de la orden"),
  ]);
  expect((await ask("GET", path)).status).toBe(200);

  await addRemoval(store, "orden-1", "foto-1");
  expect((await ask("DELETE", path)).status).toBe(204);
  // The id stays used up after the file is gone: save asks for the removal before it looks at the
  // disk.
  const exchanged = await ask("PUT", path, photo);
  expect([exchanged.status, (await exchanged.json()).error]).toEqual([
    409,
    expect.stringContaining("se quitó de la orden"),
  ]);
  expect((await ask("GET", path)).status).toBe(404);
});

// Each row has an id, the expected status and the content. The first two contents lack the JPEG
// start; the third has 1,050,003 bytes, and the size is checked first, hence 413. The other rows
// send a good photo under a bad id: 101 characters where 100 are allowed, "%252e%252e", which is
// "%2e%2e" after one decoding, a slash once decoded, and a dot.
test.for<[string, number, Buffer | string]>([
  ["foto-1", 400, "<svg onload=alert(1)>"],
  ["foto-1", 400, ""],
  ["foto-1", 413, Buffer.concat([photo, Buffer.alloc(1_000_000)])],
  ["x".repeat(101), 400, photo],
  ["%252e%252e", 400, photo],
  ["a%2Fb", 400, photo],
  ["foto.jpg", 400, photo],
])("no photo: %s is refused with %i", async ([id, status, content]) => {
  const [store = ""] = await backend.addBusiness();
  const { ask } = await openTill(store);
  expect((await ask("PUT", `photos/${store}/orden/${id}`, content)).status).toBe(status);
});

/** Browsers resolve such addresses before they ask; whoever means harm doesn't. */
const askPlainly = (device: TestDevice, store: string, path: string, method: string) =>
  new Promise<{ status: number; text: string }>((resolve, reject) => {
    const headers = { "x-tenant-id": store, ...deviceHeaders(device) };
    const { hostname, port } = new URL(backend.url);
    const asked = request({ hostname, port, path, method, headers }, async (response) => {
      const text = (await response.toArray()).join("");
      resolve({ status: response.statusCode ?? 0, text });
    });
    asked.on("error", reject);
    // PUT sends a real photo, so that a refusal comes from the address and not from the content.
    asked.end(method === "PUT" ? photo : undefined);
  });

test.for(["..", "%2e%2e", "..%2f..", "%2e%2e%2f%2e%2e%2fsecret"])(
  "nothing leaves or enters the photos' folder through %s",
  async (dots) => {
    const [store = ""] = await backend.addBusiness();
    const { device } = await openTill(store);
    for (const method of ["GET", "PUT", "DELETE"]) {
      for (const path of [
        `${store}/${dots}/secret`,
        `${store}/orden/${dots}`,
        `${dots}/x/secret`,
      ]) {
        const address = `/api/service/photos/${path}`;
        const { status } = await askPlainly(device, store, address, method);
        // A first part that isn't the till's own store gives 403, an id of the wrong form 400, and
        // an address that fits no route 404. A 204 or 200 would mean that a file was touched.
        expect([400, 403, 404], `${method} ${path}`).toContain(status);
      }
    }
  },
);

test("a waiter's phone gets no key and no photo", async () => {
  const [store = ""] = await backend.addBusiness();
  // The phone belongs to this very store, so the 403 comes from its device class. The photo
  // doesn't exist, yet the answer isn't 404, because rights are checked before the disk.
  const phone = await backend.addDevice(store, { deviceClass: "WAITER" });
  const headers = { "x-tenant-id": store, ...deviceHeaders(phone) };
  for (const [method, path] of [
    ["POST", "unlock-key"],
    ["GET", `photos/${store}/orden/foto`],
  ] as const) {
    const answer = await fetch(`${backend.url}/api/service/${path}`, { method, headers });
    expect(answer.status, path).toBe(403);
  }
});

test("the platform's owner sees photos, but gets no key and changes none", async () => {
  const [store = ""] = await backend.addBusiness();
  const till = await openTill(store);
  const path = `photos/${store}/orden/foto`;
  await till.ask("PUT", path, photo);

  await backend.addAccount("duena@zelto.test", "pan con mantequilla");
  const [home = ""] = await backend.addBusiness();
  // The device and the manager belong to another business than the store whose photo is asked for.
  // The e-mail address ties account, manager and sign-in together.
  const device = await backend.addDevice(home);
  await backend.addManager(home, "pan con mantequilla", { email: "duena@zelto.test" });
  const owner = await signInByCode(backend, device, "duena@zelto.test");
  await owner.rpc("start_remote_admin_session");
  const { data } = await owner.auth.getSession();
  const headers = {
    ...{ "x-tenant-id": store, authorization: `Bearer ${data.session?.access_token}` },
    ...deviceHeaders(device),
  };
  const ask = (method: string, where: string) =>
    fetch(`${backend.url}/api/service/${where}`, { method, headers });
  expect((await ask("GET", path)).status).toBe(200);
  for (const [method, where] of [
    ["POST", "unlock-key"],
    ["PUT", path],
    ["DELETE", path],
  ] as const) {
    // PUT is sent without a body and still gets 403 instead of 400, since the right to work there
    // is checked before the content is read.
    expect((await ask(method, where)).status, method).toBe(403);
  }
});

test("a server that starts drops half photos and those of deleted trials", async () => {
  // A folder apart from the backend's own, because tidyUp takes the store ids from the names of
  // the folders that it finds.
  const folder = mkdtempSync(join(tmpdir(), "zelto-photos-"));
  const [trial = ""] = await backend.addBusiness({ isSandbox: true });
  const [store = ""] = await backend.addBusiness();
  const photos = new PhotoFiles(folder);
  const placeIn = (storeId: string) => ({ storeId, orderId: "orden", photoId: "foto" });
  for (const id of [trial, store]) await photos.save(placeIn(id), photo);
  await (await openTill(trial)).ask("POST", "unlock-key", "{}");
  // The trial isn't closed yet, so its photo has to survive this run.
  await photos.tidyUp(backend.database);
  expect(await photos.read(placeIn(trial))).toEqual(photo);

  // tidyUp wants both: a sandbox that is closed and that has no sync records left. Either
  // statement alone would leave the folder in place.
  await backend.database.query("update tenants set closed_at = now() where id = $1", [trial]);
  await backend.database.query("delete from sync_records where tenant_id = $1", [trial]);
  await photos.tidyUp(backend.database);
  // The folder for unfinished photos, which each save creates beside the stores, must be gone too,
  // or it would be listed here.
  expect(readdirSync(join(folder, "photos"))).toEqual([store]);
  expect(existsSync(join(folder, "photos", store, "orden", "foto.jpg"))).toBe(true);
  // tidyUp only reads the database, so the key's row has to go by another way. The select names no
  // columns, and the empty result below just says that no row is left.
  const keys = "select from private.unlock_keys where tenant_id = $1";
  expect(await backend.database.query(keys, [trial])).toEqual([]);
  rmSync(folder, { recursive: true });
});
