/*
 * Gives two phones that are still in the workshop an encrypted unlock code and a drawn photo. The
 * key is imported once, then each secret is paired by index with a phone, sealed for that order,
 * and followed by a saved picture and its event. The records come back as a copy with the input
 * left alone, but photos already saved stay saved if a later step fails.
 */
import { webcrypto } from "node:crypto";
import jpeg from "jpeg-js";
import type { ServiceOrder, ServiceOrderEvent } from "#core/db/records/serviceOrder";
import { generateUuid } from "#core/uuid";
import { buildServiceOrderEvent } from "#serviceOrders/orders/serviceOrderRecords";
import { openServiceStatuses } from "#serviceOrders/orders/serviceStatusRules";
import { sealUnlockCode } from "#serviceOrders/unlock/unlockCipher";
import type { UnlockSecret } from "#serviceOrders/unlock/unlockSecretRules";
import type { PhotoFiles } from "../../workshop/photoFiles";
import type { UnlockKey } from "../../workshop/unlockKeys";

interface Repairs {
  readonly serviceOrders: readonly ServiceOrder[];
  readonly serviceOrderEvents: readonly ServiceOrderEvent[];
}

/**
 * The length of this list also sets how many phones are needed.
 */
const secrets: readonly UnlockSecret[] = [
  { kind: "PATTERN", value: "1478963" },
  { kind: "PIN", value: "2580" },
];

/** Two phones in the workshop with their codes and a photo each, as its till would have noted them. */
export async function addCodesAndPhotos<Told extends Repairs>(
  told: Told,
  { keyId, key }: UnlockKey,
  photos: PhotoFiles,
): Promise<Told> {
  // The key arrives as base64 and must decode to 16, 24 or 32 bytes for AES. It is imported for
  // encryption only and can't be exported again.
  const cryptoKey = await webcrypto.subtle.importKey(
    "raw",
    Buffer.from(key, "base64"),
    "AES-GCM",
    false,
    ["encrypt"],
  );
  // Takes the last two matches, so the order of the input decides which phones get a code.
  const phones = told.serviceOrders
    .filter(
      ({ status, device }) => openServiceStatuses.includes(status) && device.type === "CELULAR",
    )
    .slice(-secrets.length);
  // A Map keeps its positions when a value is replaced, so the orders come back in their original
  // sequence.
  const orders = new Map(told.serviceOrders.map((order) => [order.id, order]));
  const events = [...told.serviceOrderEvents];
  for (const [index, secret] of secrets.entries()) {
    const order = phones[index];
    if (!order) throw new Error("The demo workshop has too few phones.");
    // Code and photo carry the time and the person of the intake, not the moment this runs.
    const { id: orderId, tenantId, receivedAt: now, receivedBy: actorId } = order;
    const owner = { tenantId, orderId };
    const unlock = await sealUnlockCode(secret, { keyId, key: cryptoKey }, owner);
    orders.set(orderId, { ...order, unlock, unlockAt: now });
    const photoId = generateUuid();
    // The file is written before its event is added, so no event refers to a photo that failed to
    // save.
    await photos.save({ storeId: tenantId, orderId, photoId }, drawPhone(index));
    events.push(buildServiceOrderEvent(order, "PHOTO", { actorId, now }, { photoId }));
  }
  return { ...told, serviceOrders: [...orders.values()], serviceOrderEvents: events };
}

const width = 480;
const height = 640;

/** A dark phone on a bench, with a crack that runs down from another corner for each. */
function drawPhone(index: number): Uint8Array {
  // Four bytes a pixel, all set to 255. The loop overwrites only the first three, which leaves
  // each pixel opaque.
  const data = Buffer.alloc(width * height * 4, 255);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // The body spans x 111 to 369 and y 61 to 579; the screen lies inside it, from x 123 to 357
      // and y 85 to 555.
      const isPhone = Math.abs(x - width / 2) < 130 && Math.abs(y - height / 2) < 260;
      const isScreen = Math.abs(x - width / 2) < 118 && Math.abs(y - height / 2) < 236;
      // Distance from the left edge of the screen for an even index, from the right edge for an
      // odd one. Both start at 1 on the outermost screen column.
      const fromCorner = index % 2 === 0 ? x - 122 : width - 122 - x;
      // The height of the crack in this column: at distance 100 it is 160 + 84 = 244, moved up or
      // down by at most 24 by the sine.
      const crack = fromCorner * 1.6 + 24 * Math.sin(y / 17) + 84;
      const isCrack = isScreen && Math.abs(y - crack) < 3;
      // The order matters, since a crack pixel is also screen and a screen pixel is also phone.
      const shade = isCrack ? 235 : isScreen ? 34 + y / 20 : isPhone ? 16 : 186 + ((x * 7 + y) % 9);
      // Equal red, green and blue make grey. For x 1 and y 1 the bytes are 1924 to 1926, and 1927
      // keeps the opacity.
      data.fill(shade, (y * width + x) * 4, (y * width + x) * 4 + 3);
    }
  }
  return jpeg.encode({ data, width, height }, 80).data;
}
