/**
 * Runs a command of the desktop shell. The shell may refuse with a bare text; callers always get an
 * error whose message can be shown (empty when the shell gave none).
 */
export async function runDesktopCommand(
  command: string,
  args: Record<string, unknown> = {},
): Promise<unknown> {
  const { invoke } = await import("@tauri-apps/api/core");
  try {
    return await invoke(command, args);
  } catch (refusal) {
    if (refusal instanceof Error) throw refusal;
    throw new Error(typeof refusal === "string" ? refusal : "");
  }
}
