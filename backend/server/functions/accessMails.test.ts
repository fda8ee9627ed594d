/*
 * Runs plainName over an ordinary name, a link, a forged mail header and a name of which no
 * character remains.
 */
import { expect, test } from "vitest";
import { plainName } from "./accessMails";

test.each([
  ["Panadería D'Onofrio & Hijos S.A.C.", "Panadería D'Onofrio & Hijos S.A.C."],
  ["Premio en https://ladron.example/ya", "Premio en https ladron. example ya"],
  ["Aviso\r\nBcc: todos@x.pe", "Aviso Bcc todos x. pe"],
  ["¡¡¡", "un negocio"],
])("a business called %j is %j in an e-mail", (name, shown) => {
  expect(plainName(name)).toBe(shown);
});
