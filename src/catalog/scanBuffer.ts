/** The longest pause between two keys of a reader, in milliseconds. People are slower. */
export const scanGapMs = 60;
export const scanMinLength = 4;

export interface ScanBuffer {
  /** Takes every key with its time in milliseconds; gives the code that an Enter has just finished. */
  handleKey(key: string, timeStamp: number): string | null;
  reset(): void;
}

/** Tells the codes of a barcode reader that works like a keyboard from what people type. */
export function createScanBuffer(gapLimit = scanGapMs, minLength = scanMinLength): ScanBuffer {
  let collected = "";
  let previousKeyAt = Number.NEGATIVE_INFINITY;

  return {
    handleKey(key, timeStamp) {
      const isFast = timeStamp - previousKeyAt <= gapLimit;
      previousKeyAt = timeStamp;

      if (key === "Enter") {
        const code = collected.trim();
        collected = "";
        return isFast && code.length >= minLength ? code : null;
      }
      if (!isFast) collected = "";
      if (key.length === 1) collected += key;
      return null;
    },
    reset() {
      collected = "";
      previousKeyAt = Number.NEGATIVE_INFINITY;
    },
  };
}

/** Takes a scanned code back out of the field that received its keys, as if the person had deleted it. */
export function removeScannedSuffix(
  field: HTMLInputElement | HTMLTextAreaElement,
  code: string,
): void {
  if (field.value.endsWith(code)) setFieldValue(field, field.value.slice(0, -code.length));
}

/** Writes into a field as if a person had typed it. */
export function setFieldValue(field: HTMLInputElement | HTMLTextAreaElement, value: string): void {
  if (field.value === value) return;
  const kind = field instanceof HTMLTextAreaElement ? HTMLTextAreaElement : HTMLInputElement;
  // React overrides `value` on the element itself and would not notice a plain assignment.
  Object.getOwnPropertyDescriptor(kind.prototype, "value")?.set?.call(field, value);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
