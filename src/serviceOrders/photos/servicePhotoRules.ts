/*
 * Works out from events which photos an order has, and whether one more fits.
 */
import { inTimeOrder } from "#core/calendar";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type { ServiceOrder, ServiceOrderEvent } from "#core/db/records/serviceOrder";
import { isClosedServiceStatus } from "../orders/serviceStatusRules";

export const maxPhotosPerOrder = 6;
export const maxPhotoBytes = 1_000_000;
export const maxPhotoEdgePx = 1280;

/** What may become a part of an address. */
export const hasPhotoIdForm = (id: unknown): id is string =>
  typeof id === "string" && /^[A-Za-z0-9_-]{1,100}$/.test(id);

export interface OrderPhoto {
  readonly photoId: string;
  readonly at: IsoTime;
  readonly actorId: UserId;
}

/** The photos of an order as its events tell them, in the order in which they were taken. */
export function currentPhotos(events: readonly ServiceOrderEvent[]): OrderPhoto[] {
  const photos = new Map<string, OrderPhoto>();
  // A removal counts wherever it stands in time, so a later event with the same id can't bring the
  // photo back.
  const removed = new Set<string>();
  // Sorted so that the first event of an id gives its time and person.
  for (const { kind, payload, at, actorId } of events.toSorted((a, b) => inTimeOrder(a.at, b.at))) {
    const { photoId } = payload;
    if (kind !== "PHOTO" || !hasPhotoIdForm(photoId)) continue;
    if (payload.removed === true) removed.add(photoId);
    else if (!photos.has(photoId)) photos.set(photoId, { photoId, at, actorId });
  }
  // Removed ones go before the cut: with 7 taken and the first removed, 6 remain, not 5.
  return [...photos.values()]
    .filter(({ photoId }) => !removed.has(photoId))
    .slice(0, maxPhotosPerOrder);
}

export const canAddPhoto = (
  { status }: Pick<ServiceOrder, "status">,
  photos: readonly OrderPhoto[],
): boolean => !isClosedServiceStatus(status) && photos.length < maxPhotosPerOrder;
