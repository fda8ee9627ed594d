/*
 * Takes a PIN from the keys on screen or a keyboard and submits it by itself once it is complete.
 * Both ways of typing go through press and takeBack, so they obey the same limits. The check then
 * closes the pad on success, or shows the error and starts over with an empty PIN.
 */
import { Delete, KeyRound } from "lucide-react";
import { useId, useRef, useState } from "react";
import { waiterPinLength } from "#access/deviceState/waiterPinRules";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { classNames } from "#app/widgets/classNames";
import { Keypad, KeypadKey } from "#app/widgets/Keypad";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import styles from "./WaiterPinPad.module.css";

interface WaiterPinPadProps {
  /** Fails with the sentence to show. */
  onIdentify: (pin: string) => Promise<void>;
  onClose: () => void;
}

/**
 * Zero is missing because it sits in the last row, between the two function keys.
 */
const digits = ["1", "2", "3", "4", "5", "6", "7", "8", "9"];

/** A waiter steps in on the device of somebody else. */
export function WaiterPinPad({ onIdentify, onClose }: WaiterPinPadProps) {
  const pad = useRef<HTMLDivElement>(null);
  const [pin, setPin] = useState("");
  // The PIN is cleared whether the check succeeds or fails. After a failure it would otherwise
  // stay full, and press would ignore further digits.
  const check = useAction(async (typed: string) => {
    try {
      await onIdentify(typed);
      onClose();
    } finally {
      setPin("");
    }
  });

  function press(digit: string) {
    // Digits are dropped while a check runs or the PIN is full, so a fast extra key can't start a
    // second check.
    if (check.isRunning || pin.length >= waiterPinLength) return;
    check.clearError();
    setPin(pin + digit);
    // setPin() doesn't change pin within this call, so the new digit is added by hand for both the
    // length and the value. With a length of 4, the fourth press still sees 3 digits in pin and
    // sends those plus the new one.
    if (pin.length + 1 === waiterPinLength) void check.run(pin + digit);
  }

  function takeBack() {
    // Nothing is taken back during a check, as the PIN has already been handed over.
    if (!check.isRunning) setPin(pin.slice(0, -1));
  }

  useTillKeyboard({
    within: pad,
    maxDigits: waiterPinLength,
    // Other keys are ignored. Zero is tested separately because digits doesn't contain it.
    onKey(key) {
      if (digits.includes(key) || key === "0") press(key);
      if (key === "Backspace") takeBack();
    },
  });

  // Used for the nine digits and again for zero, so that they behave alike, also in being disabled
  // during a check.
  const digitKey = (digit: string) => (
    <KeypadKey key={digit} disabled={check.isRunning} onPress={() => press(digit)}>
      {digit}
    </KeypadKey>
  );
  return (
    <ModalShell id={useId()} title="Cambiar de mozo" icon={KeyRound} onClose={onClose}>
      <div ref={pad} className={styles.pad}>
        <h3>Ingresa tu PIN de mozo</h3>
        <div
          role="img"
          aria-label={`${pin.length} de ${waiterPinLength} números`}
          className={styles.dots}
        >
          {Array.from({ length: waiterPinLength }, (_, place) => (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: the dots are their places
              key={place}
              className={classNames(styles.dot, place < pin.length && styles.filled)}
            />
          ))}
        </div>
        {check.error && <Notice variant="danger">{check.error}</Notice>}
        <div className={styles.keys}>
          <Keypad label="PIN" surface="paper" columns={3}>
            {digits.map(digitKey)}
            <KeypadKey isFunction onPress={onClose}>
              Cancelar
            </KeypadKey>
            {digitKey("0")}
            <KeypadKey
              isFunction
              label="Borrar"
              disabled={check.isRunning || pin === ""}
              onPress={takeBack}
            >
              <Delete size={24} />
            </KeypadKey>
          </Keypad>
        </div>
      </div>
    </ModalShell>
  );
}
