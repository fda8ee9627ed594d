import { readStored, removeStored, writeStored } from "#core/device/browserStorage";

const storageKey = "cirvanta_current_view"; // already saved on devices

export const homeView = "APPS";

/** The view that was open in this tab, or the home. */
export const readCurrentView = (): string => readStored("sessionStorage", storageKey) || homeView;

export const writeCurrentView = (view: string): void => {
  if (view) writeStored("sessionStorage", storageKey, view);
};

export const forgetCurrentView = (): void => removeStored("sessionStorage", storageKey);
