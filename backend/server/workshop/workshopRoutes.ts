/*
 * Gives a store's tills their unlock key and lets them keep, show and remove the photos of
 * repairs. Every handler goes through forStore, which asks the database for the caller's rights in
 * the store named by the x-tenant-id header; the photo handlers get there through placeOf, which
 * also checks the ids in the address. What they throw is turned into a JSON answer by onError.
 */
import { type Context, Hono } from "hono";
import type { Connection, Database } from "../database/database";
import type { ServerEnv } from "../serverEnv";
import { runWithServerRights } from "../tables/caller";
import { RequestError, toRequestError } from "../tables/requestError";
import { KeptPhotos } from "./keptPhotos";
import { isPhotoPlace, type PhotoFiles, type PhotoPlace } from "./photoFiles";
import type { UnlockKeys } from "./unlockKeys";

/**
 * A photo of exactly this size is still taken.
 */
const maxPhotoBytes = 1_000_000;
const jpegStart = [0xff, 0xd8, 0xff];

/** What the tills of a repair workshop keep here besides their records. */
export function workshopRoutes(
  database: Database,
  keys: UnlockKeys,
  photos: PhotoFiles,
): Hono<ServerEnv> {
  const routes = new Hono<ServerEnv>();
  const keptPhotos = new KeptPhotos(database, photos);

  routes.onError((error, context) => {
    const { status, code, message } = toRequestError(error);
    return context.json({ code, error: message }, status);
  });

  routes.post("/unlock-key", async (context) => {
    // keyOf needs a transaction, so it works on the connection that forStore hands over once the
    // right is confirmed.
    const key = await forStore(context, "may_work", (connection, storeId) =>
      keys.keyOf(connection, storeId),
    );
    context.header("Cache-Control", "no-store");
    return context.json(key);
  });

  const address = "/photos/:storeId/:orderId/:photoId";

  routes.put(address, async (context) => {
    // Comes before the body is read: a caller without the right hears 403 whatever he sends.
    const place = await placeOf(context, "may_work");
    const content = new Uint8Array(await context.req.arrayBuffer());
    if (content.length > maxPhotoBytes) {
      throw new RequestError(413, "too_large", "La foto pesa demasiado.");
    }
    // An empty or shorter body fails too, since a missing byte is undefined and equals none of the
    // three.
    if (!jpegStart.every((byte, index) => content[index] === byte)) {
      throw new RequestError(400, "no_jpeg", "Eso no es una foto JPEG.");
    }
    await keptPhotos.save(place, content);
    return context.body(null, 204);
  });

  routes.get(address, async (context) => {
    const photo = await photos.read(await placeOf(context, "may_read"));
    if (!photo) throw new RequestError(404, "not_found", "La foto no está en el servidor.");
    context.header("Cache-Control", "private, no-store");
    return context.body(new Uint8Array(photo), 200, { "Content-Type": "image/jpeg" });
  });

  routes.delete(address, async (context) => {
    await keptPhotos.remove(await placeOf(context, "may_work"));
    return context.body(null, 204);
  });

  // These are also the column names that private.store_rights returns; forStore looks the right up
  // by them.
  type Right = "may_read" | "may_work";

  /** Does something for the store that the caller names, if he has that right there. */
  function forStore<Result>(
    { var: { caller } }: Context<ServerEnv>,
    right: Right,
    act: (connection: Connection, storeId: string) => Promise<Result>,
  ): Promise<Result> {
    const storeId = caller.headers["x-tenant-id"] ?? "";
    return runWithServerRights(database, caller, async (connection) => {
      const [rights] = await connection.query<Record<Right, boolean>>(
        "select * from private.store_rights($1)",
        [storeId],
      );
      if (rights?.[right]) return act(connection, storeId);
      throw new RequestError(403, "FORBIDDEN", "Este equipo no trabaja para la tienda.");
    });
  }

  /** Which photo the address names. Strangers hear the same whether or not it exists. */
  async function placeOf(context: Context<ServerEnv>, right: Right): Promise<PhotoPlace> {
    const { storeId = "", orderId = "", photoId = "" } = context.req.param();
    const ownStoreId = await forStore(context, right, async (_, id) => id);
    // The rights were checked for the store in the header, so the address must name the same one.
    // Otherwise a till of store A could reach the photos of store B.
    if (storeId !== ownStoreId) {
      throw new RequestError(403, "FORBIDDEN", "Este equipo no trabaja para la tienda.");
    }
    const place = { storeId, orderId, photoId };
    // PhotoFiles would throw a plain Error for such ids; here the caller gets a 400 instead.
    if (isPhotoPlace(place)) return place;
    throw new RequestError(400, "unreadable", "Foto con datos inválidos.");
  }

  return routes;
}
