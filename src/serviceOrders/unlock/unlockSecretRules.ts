/** The code that unlocks a customer's device. It never leaves this device unsealed. */
export interface UnlockSecret {
  readonly kind: "PIN" | "PATTERN";
  /** Of a pattern the dots in the order in which they are drawn, from 1 to 9. */
  readonly value: string;
}

export const maxPinLength = 32;

/** What is wrong with it, or null. */
export function validateUnlockSecret({ kind, value }: UnlockSecret): string | null {
  if (kind === "PATTERN") {
    const isPattern = /^[1-9]{4,9}$/.test(value) && new Set(value).size === value.length;
    return isPattern ? null : "El patron debe unir de 4 a 9 puntos sin repetir";
  }
  if (kind !== "PIN") return "Tipo de desbloqueo invalido";
  const { length } = value.trim();
  return length > 0 && length <= maxPinLength
    ? null
    : `La clave debe tener de 1 a ${maxPinLength} caracteres`;
}

/** What a form says about the code. */
export interface UnlockChoice {
  readonly kind: UnlockSecret["kind"] | "NONE";
  readonly value: string;
}

export const emptyUnlockChoice: UnlockChoice = { kind: "NONE", value: "" };

export const unlockFromChoice = ({ kind, value }: UnlockChoice): UnlockSecret | undefined =>
  kind !== "NONE" && value ? { kind, value } : undefined;
