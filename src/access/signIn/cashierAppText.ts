import { cashierAppTextOf } from "./cashierAppRules";

/** The host of the public website, where the native applications can be downloaded; a setting. */
const site: string = import.meta.env.VITE_LEGAL_SITE ?? "";

/** Without such a website, the server that the page came from hands them out. */
export const cashierAppText = cashierAppTextOf(
  site || (typeof location === "undefined" ? "" : location.origin),
);
