import { randomBytes } from "node:crypto";
import { existsSync, rmSync, statfsSync } from "node:fs";
import { join } from "node:path";
import { writeWhole } from "./files";

const spareBytes = 5_000_000;

/** On a full disk neither this program nor the browser starts: a spare file then gives way. Answers whether it had to. */
export function makeRoom(folder: string): boolean {
  const spare = join(folder, "reserva");
  try {
    const { bavail, bsize } = statfsSync(folder);
    const free = bavail * bsize;
    if (free < spareBytes) {
      rmSync(spare, { force: true });
      return true;
    }
    // Random bytes take their room also on a disk that compresses.
    if (free > 100_000_000 && !existsSync(spare)) writeWhole(spare, randomBytes(spareBytes));
  } catch (error) {
    console.error(error); // the till may find what it needs all the same
  }
  return false;
}
