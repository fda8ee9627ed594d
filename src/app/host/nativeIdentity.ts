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
