import { randomBytes } from "node:crypto";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** A secret of this installation: made when it is first wanted, and readable for nobody else on this computer. */
export function readSecretFile(dataFolder: string, name: string): string {
  const path = join(dataFolder, name);
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  try {
    writeFileSync(path, randomBytes(48).toString("base64url"), { flag: "wx", mode: 0o600 });
  } catch {
    // It was made at an earlier start.
  }
  const secret = readFileSync(path, "utf8");
  // A full disk can leave it so, and whoever guesses that signs what he likes.
  if (!secret)
    throw new Error(`${path} is empty. Remove it, or put its copy there, and start again.`);
  return secret;
}
