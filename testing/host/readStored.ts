import type { Page } from "@playwright/test";

/** All records of these tables, as the till has them on its disk. */
export const readStored = <Tables>(
  page: Page,
  tables: readonly (keyof Tables & string)[],
): Promise<Tables> =>
  page.evaluate(
    (names) =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open("Cirvanta_LocalDB");
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const reading = opening.result.transaction(names);
          const rows = names.map((name) => reading.objectStore(name).getAll());
          reading.oncomplete = () => {
            opening.result.close();
            const entries = names.map((name, index) => [name, rows[index]?.result]);
            resolve(Object.fromEntries(entries) as never);
          };
        };
      }),
    [...tables],
  );
