import { expect, test } from "vitest";
import { type BlockedCaja, cajaBlockedOffer, cajaBlockedText } from "./cajaBlockedRules";

const blocked: BlockedCaja = {
  isPhone: false,
  isWaiterDevice: false,
  canSelfApprove: false,
  canSendNotice: false,
  isNoticeSent: false,
};

test.each<[string, Partial<BlockedCaja>, string | null, string]>([
  ["an administrator's phone", { isPhone: true, canSelfApprove: true }, null, "Desde el teléfono"],
  ["an administrator", { canSelfApprove: true, canSendNotice: true }, "ACTIVATE", "Como admin"],
  ["a cashier", { canSendNotice: true }, "NOTICE", "Este equipo no está asignado"],
  ["a cashier who asked", { canSendNotice: true, isNoticeSent: true }, null, "Aviso enviado."],
  ["a waiter", { isWaiterDevice: true }, null, "Este es un equipo de mesero"],
  ["nobody", {}, null, "Por seguridad"],
])("%s at a device that may not charge", (_case, fields, offer, text) => {
  const caja = { ...blocked, ...fields };
  expect(cajaBlockedOffer(caja)).toBe(offer);
  expect(cajaBlockedText(caja)).toContain(text);
});
