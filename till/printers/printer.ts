export interface Printer {
  readonly id: string;
  readonly name: string;
  readonly connection: "usb" | "serial" | "bluetooth" | "system";
}

/** What every way to a printer fails with when the bytes don't get through. */
export const printerSilent = "La impresora no responde. Revisa que esté encendida y tenga papel.";
