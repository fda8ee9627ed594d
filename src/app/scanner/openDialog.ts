/** The dialog that keys are meant for: the topmost one. Null when none is open. */
export function openDialog(): HTMLElement | null {
  const around = document.activeElement?.closest<HTMLElement>(
    "dialog, [role=dialog], [aria-modal=true]",
  );
  return around ?? [...document.querySelectorAll<HTMLElement>("dialog[open]")].at(-1) ?? null;
}
