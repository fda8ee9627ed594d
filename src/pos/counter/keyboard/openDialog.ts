/** The dialog that keys are meant for: the topmost one. Null when none is open. */
export function openDialog(): Element | null {
  const around = document.activeElement?.closest("dialog, [role=dialog], [aria-modal=true]");
  return around ?? [...document.querySelectorAll("dialog[open]")].at(-1) ?? null;
}
