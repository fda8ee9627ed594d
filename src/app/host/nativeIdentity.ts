import { runDesktopCommand } from "./desktopCommands";
import { isDesktopShell } from "./nativeHost";
import { callZeltoPlugin, hasZeltoPlugin } from "./zeltoPlugins";

/**
 * The identity that the native host keeps for this installation, as it came: the reader checks it.
 * Null where no host keeps one. Fails when the host does.
 */
export async function readNativeIdentity(): Promise<unknown> {
  if (isDesktopShell()) return runDesktopCommand("device_identity");
  if (hasZeltoPlugin("ZeltoDevice")) return callZeltoPlugin("ZeltoDevice", "identity");
  return null;
}

/** The number of this start of the till's program, or a new one from now on. Null where the host has none. */
export async function readNativeStart(isNew = false): Promise<string | null> {
  if (!isDesktopShell()) return null;
  const start = await runDesktopCommand("device_start", { isNew }).catch(() => null);
  return typeof start === "string" ? start : null;
}

/** Gives this installation another identity. */
export async function renewNativeIdentity(): Promise<void> {
  await runDesktopCommand("device_renew");
}
