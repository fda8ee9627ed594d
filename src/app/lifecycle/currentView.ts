import { readStored, removeStored, writeStored } from "#core/device/browserStorage";
import { wasDisplayOpen } from "#salon/display/useDisplayOpen";

const storageKey = "cirvanta_current_view"; // already saved on devices

export const homeView = "APPS";

/** The view that was open in this tab. In a new one it is the home, unless the device is a kitchen's display. */
export const readCurrentView = (): string =>
  readStored("sessionStorage", storageKey) || (wasDisplayOpen() ? "SALON" : homeView);

export const writeCurrentView = (view: string): void => {
  if (view) writeStored("sessionStorage", storageKey, view);
};

export const forgetCurrentView = (): void => removeStored("sessionStorage", storageKey);
