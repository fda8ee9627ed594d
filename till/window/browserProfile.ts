import { existsSync, mkdirSync, readFileSync, readlinkSync, rmSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import { writeWhole } from "../files";

// The browser's own folder, in which the shop's records lie.

const browserNote = (profile: string): string => join(profile, "zelto-navegador");

/** The name of the browser whose records lie here: no other one can read them. */
export const browserOf = (profile: string): string | undefined =>
  existsSync(browserNote(profile)) ? readFileSync(browserNote(profile), "utf8") : undefined;

interface ProfileOptions {
  readonly origin: string;
  readonly browser: string;
  /** Whether the last start brought up a page. */
  readonly hadPage: boolean;
}

/** Before the first window of a start. */
export function prepareProfile(
  profile: string,
  { origin, browser, hadPage }: ProfileOptions,
): void {
  writePreferences(profile, origin);
  if (browserOf(profile) !== browser) writeWhole(browserNote(profile), browser);
  removeForeignLock(profile);
  if (!hadPage) emptyCache(profile);
}

/** It may hold a damaged file of the application, and wouldn't ask for that again. */
function emptyCache(profile: string): void {
  try {
    rmSync(join(profile, "Default", "Cache"), { recursive: true, force: true });
  } catch (error) {
    console.error(error); // a browser that still ends
  }
}

/** Before the browser's first start, or it would clear unsent sales, keep passwords and write on receipts. */
function writePreferences(profile: string, origin: string): void {
  const preferences = join(profile, "Default", "Preferences");
  if (existsSync(preferences)) return;
  mkdirSync(join(profile, "Default"), { recursive: true });
  writeWhole(
    preferences,
    JSON.stringify({
      credentials_enable_service: false,
      printing: { print_header_footer: false },
      profile: {
        password_manager_enabled: false,
        content_settings: { exceptions: { durable_storage: { [`${origin},*`]: { setting: 1 } } } },
      },
      translate: { enabled: false },
    }),
  );
}

/**
 * After a power cut the lock stays. The browser opens it by itself, but not where the computer has another name since: it
 * asks. A lock of this computer hands a second window over to the browser that runs.
 */
function removeForeignLock(profile: string): void {
  const lock = join(profile, "SingletonLock");
  let owner: string;
  try {
    owner = readlinkSync(lock); // "name-process"
  } catch {
    return; // none, or Windows, which has no such lock
  }
  if (owner.slice(0, owner.lastIndexOf("-")) !== hostname()) rmSync(lock, { force: true });
}
