interface KeyInField extends Pick<KeyboardEvent, "key" | "repeat"> {
  readonly currentTarget: HTMLInputElement;
}

/** Enter leads from one coin to the next, and from the last bill to the amount that is typed after it. */
export function goToNextAmount({ key, repeat, currentTarget: field }: KeyInField): void {
  if (key !== "Enter" || repeat) return;
  const fields = field.closest("dialog")?.querySelectorAll<HTMLElement>("input[inputmode]:enabled");
  const all = [...(fields ?? [])];
  all[all.indexOf(field) + 1]?.focus();
}
