/** The host of the public website, where the native applications can be downloaded; a setting. */
const site: string = import.meta.env.VITE_LEGAL_SITE ?? "";

/** Without such a website, the server that the page came from hands them out. */
const download = site || (typeof location === "undefined" ? "" : location.origin);

/** Cashiers don't sign in in a plain browser. */
export const cashierAppText = `Los cajeros entran desde la app de Zelto. Pide a tu administrador el instalador o descárgala en ${download}/descargar.`;
