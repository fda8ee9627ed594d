import { ServicePhotoStore } from "#serviceOrders/photos/servicePhotoStore";
import { serviceScope, testServiceOrder } from "../testing/serviceRecords";
import { openTestTill } from "../testing/testTill";
import type { Bench } from "./page";
import { middleOf, millisecondsOf } from "./timing";

export const benches: readonly Bench[] = [300, 30_000].map((closed) => ({
  name: `A photo pass with nothing to send beside ${closed.toLocaleString("en")} closed orders with a photo each`,
  run: () => passQuietly(closed),
}));

async function passQuietly(closed: number): Promise<string> {
  const { db } = openTestTill();
  const { receivedAt: at } = testServiceOrder();
  const ids = Array.from({ length: closed }, (_, index) => `photo-${index}`);
  await db.serviceOrderEvents.bulkAdd(
    ids.map((id) => ({
      ...serviceScope,
      id,
      orderId: `order-${id}`,
      kind: "PHOTO",
      actorId: "user-1",
      payload: { photoId: id },
      at,
      updatedAt: at,
    })),
  );
  // Without the pictures themselves: no pass looks at them, and so many files are too much for a passing profile.
  await db.servicePhotos.bulkAdd(
    ids.map((id) => ({
      ...serviceScope,
      id,
      orderId: `order-${id}`,
      createdAt: at,
      uploadedAt: at,
    })),
  );
  const unneeded = async () => {
    throw new Error("There is nothing to send.");
  };
  const photos = new ServicePhotoStore(db, {
    upload: unneeded,
    download: unneeded,
    remove: unneeded,
  });
  const times: number[] = [];
  for (let round = 0; round < 50; round += 1) {
    times.push(await millisecondsOf(() => photos.syncPhotos(serviceScope)));
  }
  await db.delete();
  return `${middleOf(times).toFixed(1)} ms`;
}
