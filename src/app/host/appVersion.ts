/** Which version of the application this is. */
export const appVersion: string = import.meta.env.VITE_APP_VERSION ?? "0.2.12";
