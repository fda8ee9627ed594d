import type { LocalDatabase } from "../localDatabase";
import { photoContentPrefix } from "../photos";

const productsAtOnce = 50;

/** Products used to hold their photos. Storing them again sets the photos apart. */
export async function setPhotosApart(db: LocalDatabase): Promise<void> {
  let found = productsAtOnce;
  while (found === productsAtOnce) {
    found = await db.transaction("rw", db.products, async () => {
      const heavy = db.products.where("imageUrl").startsWith(photoContentPrefix);
      const products = await heavy.limit(productsAtOnce).toArray();
      await db.products.bulkPut(products);
      return products.length;
    });
  }
}
