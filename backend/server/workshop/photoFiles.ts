import { randomUUID } from "node:crypto";
import { mkdir, open, readdir, readFile, rename, rm, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Database } from "../database/database";
import { folderSize, nullIfMissing } from "../diskSpace";

/** Which photo of which repair. */
export interface PhotoPlace {
  readonly storeId: string;
  readonly orderId: string;
  readonly photoId: string;
}

const idForm = /^[A-Za-z0-9_-]{1,100}$/;

/** Nothing else ever becomes part of a path. */
export const isPhotoPlace = ({ storeId, orderId, photoId }: PhotoPlace): boolean =>
  [storeId, orderId, photoId].every((id) => idForm.test(id));

/** How devices looked when they came in for repair, each photo a file of its own. */
export class PhotoFiles {
  private readonly photos: string;
  private readonly unfinished: string;

  constructor(dataFolder: string) {
    this.photos = join(dataFolder, "photos");
    this.unfinished = join(this.photos, "unfinished.part"); // no store has a dot in its id
  }

  /** Keeps a photo, whole or not at all. One that is there is proof and stays as it is. */
  async save(place: PhotoPlace, content: Uint8Array): Promise<void> {
    const path = this.pathOf(place);
    if ((await this.sizeOf(place)) > 0) return;
    await mkdir(this.unfinished, { recursive: true });
    await mkdir(dirname(path), { recursive: true });
    const draft = join(this.unfinished, randomUUID());
    const file = await open(draft, "wx", 0o600);
    try {
      await file.writeFile(content);
      await file.sync(); // the till forgets to send it as soon as it hears that it is here
    } finally {
      await file.close();
    }
    await rename(draft, path);
  }

  async read(place: PhotoPlace): Promise<Buffer | null> {
    return readFile(this.pathOf(place)).catch(nullIfMissing);
  }

  async remove(place: PhotoPlace): Promise<void> {
    await rm(this.pathOf(place), { force: true });
  }

  /** 0 when it isn't here. */
  async sizeOf(place: PhotoPlace): Promise<number> {
    return (await stat(this.pathOf(place)).catch(nullIfMissing))?.size ?? 0;
  }

  sizeOfStore(storeId: string): Promise<number> {
    return folderSize(join(this.photos, storeId));
  }

  /** What a killed server had begun to write, and the photos of trial stores that were deleted. */
  async tidyUp(database: Database): Promise<void> {
    await rm(this.unfinished, { recursive: true, force: true });
    const storeIds = (await readdir(this.photos).catch(nullIfMissing)) ?? [];
    const deleted = await database.query<{ id: string }>(
      `select id from tenants where is_sandbox and closed_at is not null
        and id in (select jsonb_array_elements_text($1::jsonb))
        and not exists (select from sync_records where tenant_id = tenants.id)`,
      [JSON.stringify(storeIds)],
    );
    for (const { id } of deleted) await rm(join(this.photos, id), { recursive: true, force: true });
  }

  private pathOf(place: PhotoPlace): string {
    if (!isPhotoPlace(place)) throw new Error("These are no ids of a photo.");
    return join(this.photos, place.storeId, place.orderId, `${place.photoId}.jpg`);
  }
}
