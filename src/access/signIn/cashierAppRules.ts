/** Cashiers don't sign in in a plain browser. The site hands out the application that they need. */
export const cashierAppTextOf = (site: string): string =>
  `Los cajeros entran desde la app de Zelto. Pide a tu administrador el instalador o descárgala en ${site}/descargar.`;
