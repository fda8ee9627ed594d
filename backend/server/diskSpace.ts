import { readdir, stat, statfs } from "node:fs/promises";
import { join } from "node:path";

/** What this process may still write on the disk that holds the folder. */
export async function freeBytes(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder);
  return bavail * bsize;
}

/** In bytes; 0 when there is no such folder. Files may go while it looks. */
export async function folderSize(folder: string): Promise<number> {
  let size = 0;
  for (const file of (await readdir(folder, { recursive: true }).catch(nullIfMissing)) ?? []) {
    const found = await stat(join(folder, file)).catch(nullIfMissing);
    if (found?.isFile()) size += found.size;
  }
  return size;
}

export function nullIfMissing(error: NodeJS.ErrnoException): null {
  if (error.code === "ENOENT") return null;
  throw error;
}
