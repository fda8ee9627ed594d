/** Someone wants to charge, open a shift or move cash on a device that is no cash register here. */
export interface BlockedCaja {
  readonly isPhone: boolean;
  readonly isWaiterDevice: boolean;
  /** An administrator who can activate the device himself. */
  readonly canSelfApprove: boolean;
  readonly canSendNotice: boolean;
  readonly isNoticeSent: boolean;
}

/** The way out that the dialog offers, if there is one. */
export function cajaBlockedOffer(caja: BlockedCaja): "ACTIVATE" | "NOTICE" | null {
  if (caja.isPhone) return null;
  if (caja.canSelfApprove) return "ACTIVATE";
  return caja.canSendNotice && !caja.isNoticeSent ? "NOTICE" : null;
}

export const cajaBlockedTitle = ({ isPhone }: Pick<BlockedCaja, "isPhone">): string =>
  isPhone ? "Cobrar se hace en tablet o PC" : "Este equipo no está autorizado para la caja";

export const waiterDeviceText =
  "Este es un equipo de mesero: toma pedidos e imprime precuentas. Los cobros y el turno de caja se hacen en una caja.";

export function cajaBlockedText(caja: BlockedCaja): string {
  if (caja.isPhone) {
    return "Desde el teléfono puedes supervisar el negocio, recibir mercadería y consultar. Para cobrar usa una tablet o una PC autorizada.";
  }
  if (caja.isNoticeSent) return "Aviso enviado. El administrador lo verá en Terminales y Cajas.";
  const offer = cajaBlockedOffer(caja);
  if (offer === "ACTIVATE") return "Como administrador puede activar este equipo como caja.";
  if (offer === "NOTICE") return "Este equipo no está asignado como caja.";
  if (caja.isWaiterDevice) {
    return waiterDeviceText;
  }
  return "Por seguridad, aquí no se pueden hacer ventas, abrir turno ni registrar retiros o ingresos de efectivo. Hágalo en un dispositivo autorizado de la tienda.";
}
