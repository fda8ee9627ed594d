import type { LocalDatabase } from "../localDatabase";

/** Runs a change of the stored data once on this device. One that fails runs again at the next start. */
export async function runOnce(
  db: LocalDatabase,
  marker: string,
  body: () => Promise<void>,
): Promise<void> {
  if (await db.appMeta.get(marker)) return;
  await body();
  await db.appMeta.put({ key: marker, value: "done", updatedAt: new Date().toISOString() });
}
