import { expect, test } from "vitest";
import {
  type AdminCodeState,
  afterWrongCode,
  cleanCodeInput,
  codeLockText,
  resendSecondsLeft,
  unusedAdminCode,
  wrongCodeText,
} from "./adminCodeRules";

const now = Date.parse("2026-07-01T13:00:00.000Z");
const minute = 60_000;

test("the fifth wrong code locks for 15 minutes, and then the count starts again", () => {
  let state: AdminCodeState = { ...unusedAdminCode, lastSentAt: now };
  const enterWrongCode = (at: number) => {
    state = afterWrongCode(state, at);
    return wrongCodeText(state, at);
  };
  const left = (tries: string) => `Código incorrecto o vencido. Le quedan ${tries}.`;
  expect(Array.from({ length: 5 }, () => enterWrongCode(now))).toEqual([
    ...["4 intentos", "3 intentos", "2 intentos", "1 intento"].map(left),
    "Demasiados intentos. Espere 15 min para volver a intentar.",
  ]);
  expect(codeLockText(state, now + 14.5 * minute)).toContain("Espere 1 min");
  expect(codeLockText(state, now + 15 * minute)).toBeNull();
  expect(enterWrongCode(now + 15 * minute)).toBe(left("4 intentos"));
});

test("another code can be asked for after a minute", () => {
  const secondsLeft = [0, 20_000, 59_001, minute].map((after) =>
    resendSecondsLeft(now, now + after),
  );
  expect(secondsLeft).toEqual([60, 40, 1, 0]);
  expect(resendSecondsLeft(null, now)).toBe(0);
});

test("a clock that was set back keeps nobody out", () => {
  const yesterday = now - 24 * 60 * minute;
  expect(
    codeLockText({ ...unusedAdminCode, lockedUntil: now + 15 * minute }, yesterday),
  ).toBeNull();
  expect(resendSecondsLeft(now, yesterday)).toBe(0);
});

test("only the digits of a pasted code stay", () => {
  expect(cleanCodeInput("12a3 45-678")).toBe("123456");
});
