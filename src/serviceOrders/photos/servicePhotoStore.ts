/*
 * Keeps order photos in the local database and brings the server in line with them. Events decide
 * which photos an order has; rows hold the pictures and mark what waits for the server. Adding and
 * removing write event and row in one transaction, and a later sync pass works off the waiting
 * rows. A photo that the server may have leaves a mark without its picture when it is removed,
 * until the server has deleted it, too.
 */
import { photosToRemove, workOffArrivals } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ServiceOrder, ServiceOrderId } from "#core/db/records/serviceOrder";
import type { ServicePhotoRow } from "#core/db/records/servicePhoto";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";
import { heldRows } from "#core/sync/heldRows";
import { runExclusively } from "#core/sync/runExclusively";
import {
  buildServiceOrderEvent,
  loadServiceOrder,
  type ServiceActor,
} from "../orders/serviceOrderRecords";
import { isClosedServiceStatus } from "../orders/serviceStatusRules";
import {
  canAddPhoto,
  currentPhotos,
  maxPhotoBytes,
  maxPhotosPerOrder,
  type OrderPhoto,
} from "./servicePhotoRules";
import type { ServicePhotoTransport } from "./servicePhotoTransport";

export interface PhotoPass {
  readonly uploaded: number;
  readonly removed: number;
  /** What stays for the next pass. */
  readonly pending: number;
}

/**
 * Photos of devices in repair. That there is one travels with the order's events; the picture itself goes to the server
 * apart, and each device gets it when somebody looks at it.
 */
export class ServicePhotoStore {
  constructor(
    private readonly db: LocalDatabase,
    private readonly transport: ServicePhotoTransport,
  ) {}

  async addPhoto(
    scope: Scope,
    orderId: ServiceOrderId,
    { id, blob }: { readonly id: string; readonly blob: Blob },
    actor: ServiceActor,
  ): Promise<void> {
    // Sizes from 1 to 1,000,000 bytes pass.
    if (blob.size === 0 || blob.size > maxPhotoBytes) {
      throw new Error("La foto pesa demasiado. Toma otra.");
    }
    // What the camera's file holds is read before: the file can vanish.
    const data = new Blob([await blob.arrayBuffer()], { type: "image/jpeg" });
    // IndexedDB closes a transaction that waits for other work, one more reason to read the file
    // before this.
    await this.change(scope, orderId, async (order, photos) => {
      // canAddPhoto refuses a closed order, too; tested first, it gets its own message.
      if (isClosedServiceStatus(order.status)) throw new Error("Una orden cerrada no recibe fotos");
      if (!canAddPhoto(order, photos)) {
        throw new Error(`La orden ya tiene ${maxPhotosPerOrder} fotos`);
      }
      const { tenantId, storeId } = order;
      // isWaiting puts the row into the index that syncPhotos reads.
      const row = { id, tenantId, storeId, orderId, data, createdAt: actor.now, isWaiting: 1 };
      // An id that is already taken makes add fail, and the event isn't written either.
      await this.db.servicePhotos.add(row as ServicePhotoRow);
      const event = buildServiceOrderEvent(order, "PHOTO", actor, { photoId: id });
      await this.db.serviceOrderEvents.add(event);
    });
  }

  async removePhoto(
    scope: Scope,
    orderId: ServiceOrderId,
    photoId: string,
    actor: ServiceActor,
  ): Promise<void> {
    await this.change(scope, orderId, async (order, photos) => {
      if (isClosedServiceStatus(order.status)) {
        throw new Error("Una orden cerrada no cambia sus fotos");
      }
      // A photo that was removed before isn't in the list, so a second removal ends here.
      if (!photos.some((photo) => photo.photoId === photoId)) {
        throw new Error("La foto no es de esta orden");
      }
      const payload = { photoId, removed: true };
      await this.db.serviceOrderEvents.add(buildServiceOrderEvent(order, "PHOTO", actor, payload));

      const row = await this.rowOf(scope, orderId, photoId);
      // Not marked as uploaded: dropping the row is enough. If an upload is under way, send finds
      // the row gone afterwards and has the server delete it.
      if (row && !row.uploadedAt) {
        await this.db.servicePhotos.delete(photoId);
      } else {
        const { tenantId, storeId } = order;
        // Without a usable row here, a mark is still made, so that this device asks the server to
        // delete the photo.
        const unseen = { id: photoId, tenantId, storeId, orderId, createdAt: actor.now };
        await this.db.servicePhotos.put(removalMark(row ?? unseen, actor.now));
      }
    });
  }

  /** Null when the picture can't be had now. */
  async getPhoto(scope: Scope, orderId: ServiceOrderId, photoId: string): Promise<Blob | null> {
    assertScope(scope);
    const row = await this.rowOf(scope, orderId, photoId);
    // Stops before the download, which would fetch a picture that is on its way out.
    if (row?.removedAt) return null;
    if (row?.data) return row.data;
    // The server is asked only for photos that the order's events still list.
    const photos = await this.photosOf(scope, orderId);
    if (!photos.some((photo) => photo.photoId === photoId)) return null;

    const { tenantId, storeId } = scope;
    const address = { tenantId, orderId, id: photoId };
    // A failed download counts as no picture.
    const data = await this.transport.download(address).catch(() => null);
    if (!data) return null;
    const now = new Date().toISOString();
    // Has uploadedAt but no isWaiting: it came from the server and must not be sent back.
    const kept = { ...address, storeId, data, createdAt: now, uploadedAt: now };
    await this.db.servicePhotos.add(kept).catch(() => {}); // somebody else was faster, or removed it
    return data;
  }

  /** Sends what is new and takes away what was removed. One pass at a time: a second would send the same again. */
  async syncPhotos(scope: Scope): Promise<PhotoPass> {
    assertScope(scope);
    return runExclusively("service-photos", async () => {
      // Comes first, because its marks are waiting rows that this same pass then works off.
      await this.followRemovals();
      const { tenantId, storeId } = scope;
      // Only keys are read, so the pictures aren't all in memory at once and send sees each row as
      // it is at its turn.
      const waiting = await this.db.servicePhotos
        .where("[tenantId+storeId+isWaiting]")
        .equals([tenantId, storeId, 1])
        .primaryKeys();
      const pass = { uploaded: 0, removed: 0, pending: 0 };
      for (const id of waiting) {
        // A failure becomes the outcome of this one photo, and the others still get their turn.
        const outcome = await this.send(id).catch((cause: Error) => cause);
        // Goes by the name: a plain Error is a refusal, while a TypeError, for example, is not.
        const isRefused = outcome instanceof Error && outcome.name === "Error"; // not just unreachable
        heldRows(this.db).notePhoto(id, isRefused ? outcome.message : null);
        // Refused and unreachable photos both count as pending; a row that is gone counts nowhere.
        if (outcome) pass[outcome instanceof Error ? "pending" : outcome] += 1;
      }
      return pass;
    });
  }

  /** Other devices removed these photos: their copies here go, too. */
  private async followRemovals(): Promise<void> {
    const { db } = this;
    await workOffArrivals(db, photosToRemove, ["servicePhotos"], async (ids) => {
      // Ids without a row here come back as undefined and drop out.
      const rows = (await db.servicePhotos.bulkGet(ids)).flatMap((row) => row ?? []);
      const now = new Date().toISOString();
      await db.servicePhotos.bulkPut(rows.map((row) => removalMark(row, now)));
      return rows.length;
    });
  }

  /**
   * Works off one waiting row and names the counter to raise.
   */
  private async send(id: string): Promise<keyof PhotoPass | undefined> {
    const { servicePhotos } = this.db;
    const row = await servicePhotos.get(id);
    if (!row) return undefined; // removed since the pass began
    if (row.removedAt) return this.takeAway(row);
    // The upload runs outside a transaction, so the row can change meanwhile and is read again
    // below.
    if (!row.data || !(await this.transport.upload(row, row.data))) return "pending";

    const now = new Date().toISOString();
    const isKept = await this.db.transaction("rw", servicePhotos, async () => {
      const current = await servicePhotos.get(id);
      if (current && !current.removedAt) {
        // The field is taken out, not set to 0: a row without it isn't in the index of waiting
        // rows.
        const { isWaiting: _sent, ...sent } = current;
        await servicePhotos.put({ ...sent, uploadedAt: now });
        return true;
      }
      // Removed on its way: the server may keep it no longer than this device.
      await servicePhotos.put(removalMark(row, now));
      return false;
    });
    // When the photo was removed during the upload, the server's copy is deleted at once.
    return isKept ? "uploaded" : this.takeAway(row);
  }

  private async takeAway(row: ServicePhotoRow): Promise<keyof PhotoPass> {
    // The mark stays until the server confirms, so the next pass tries again.
    if (!(await this.transport.remove(row))) return "pending";
    await this.db.servicePhotos.delete(row.id);
    return "removed";
  }

  /**
   * Loads order and photos inside the transaction, so the checks in run hold for its writes. An
   * error thrown there undoes all of them.
   */
  private change(
    scope: Scope,
    orderId: ServiceOrderId,
    run: (order: ServiceOrder, photos: readonly OrderPhoto[]) => Promise<void>,
  ): Promise<void> {
    const { db } = this;
    const tables = [db.serviceOrders, db.serviceOrderEvents, db.servicePhotos];
    return db.transaction("rw", tables, async () => {
      const order = await loadServiceOrder(db, scope, orderId);
      await run(order, await this.photosOf(scope, orderId));
    });
  }

  private async photosOf(scope: Scope, orderId: ServiceOrderId): Promise<OrderPhoto[]> {
    const events = await this.db.serviceOrderEvents.where("orderId").equals(orderId).toArray();
    // The query goes by order alone, so events outside the scope are left out here.
    return currentPhotos(events.filter((event) => isInScope(event, scope)));
  }

  private async rowOf(
    scope: Scope,
    orderId: ServiceOrderId,
    photoId: string,
  ): Promise<ServicePhotoRow | undefined> {
    // A row of another order or scope counts as none.
    const row = await this.db.servicePhotos.get(photoId);
    return row && isInScope(row, scope) && row.orderId === orderId ? row : undefined;
  }
}

/** What is left of a photo until the server has deleted it, too. */
function removalMark({ data: _data, ...row }: ServicePhotoRow, removedAt: string): ServicePhotoRow {
  // Dropping the picture frees its space at once; isWaiting also brings back a row that had left
  // the queue after its upload.
  return { ...row, removedAt, isWaiting: 1 };
}
