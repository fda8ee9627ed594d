/** The host of the public website, where the native applications can be downloaded; a setting. */
const site: string = import.meta.env.VITE_LEGAL_SITE ?? "";

const downloadHint = site ? ` o descárgala en ${site}/descargar.` : ".";

/** Cashiers don't sign in in a plain browser. */
export const cashierAppText = `Los cajeros entran desde la app de Zelto. Pide a tu administrador el instalador${downloadHint}`;
