import { runDesktopCommand } from "./desktopCommands";
import { isDesktopShell } from "./nativeHost";

export interface DesktopUpdate {
  readonly version: string;
}

/** The newer version that waits for this desktop shell, or null. */
export async function checkForDesktopUpdate(): Promise<DesktopUpdate | null> {
  if (!isDesktopShell()) return null;
  const answer = (await runDesktopCommand("update_check")) as { version?: unknown } | null;
  return typeof answer?.version === "string" ? { version: answer.version } : null;
}

/** Installs the waiting version and starts the application again, so the page ends here. */
export async function installDesktopUpdate(): Promise<void> {
  await runDesktopCommand("update_install");
}
