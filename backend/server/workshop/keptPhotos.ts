import type { Database } from "../database/database";
import { RequestError } from "../tables/requestError";
import type { PhotoFiles, PhotoPlace } from "./photoFiles";

/** The photos prove how a device came in: none is exchanged, and none goes without a word in the order's history. */
export class KeptPhotos {
  constructor(
    private readonly database: Database,
    private readonly files: PhotoFiles,
  ) {}

  async save(place: PhotoPlace, content: Uint8Array): Promise<void> {
    if (await this.isRemoved(place)) {
      throw new RequestError(409, "removed", "Esa foto se quitó de la orden. Toma otra.");
    }
    if ((await this.files.sizeOf(place)) > 0) return;
    await this.database.query("select private.require_room($1)", [place.storeId]);
    await this.files.save(place, content);
    await this.noteSize(place, content.length);
  }

  /** A till may ask before it has sent the event that tells of it: then it asks again. */
  async remove(place: PhotoPlace): Promise<void> {
    if (!(await this.isRemoved(place))) {
      const message = "La foto es parte de la orden: primero tiene que llegar quién la quitó.";
      throw new RequestError(409, "still_needed", message);
    }
    const size = await this.files.sizeOf(place);
    await this.files.remove(place);
    await this.noteSize(place, -size);
  }

  private async isRemoved({ storeId, orderId, photoId }: PhotoPlace): Promise<boolean> {
    const [found] = await this.database.query<{ removed: boolean }>(
      "select private.is_photo_removed($1, $2, $3) as removed",
      [storeId, orderId, photoId],
    );
    return found?.removed ?? false;
  }

  /** The store's folder is looked through only once. */
  private async noteSize({ storeId }: PhotoPlace, added: number): Promise<void> {
    const noted = await this.database.query(
      `update private.store_sizes set repair_photos = repair_photos + $2
      where tenant_id = $1 and repair_photos is not null returning tenant_id`,
      [storeId, added],
    );
    if (noted.length > 0) return;
    await this.database.query(
      `insert into private.store_sizes (tenant_id, repair_photos) values ($1, $2)
      on conflict (tenant_id) do update set repair_photos = excluded.repair_photos`,
      [storeId, await this.files.sizeOfStore(storeId)],
    );
  }
}
