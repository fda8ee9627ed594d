import { expect, test } from "vitest";
import { faultNumber } from "./taxAuthority";

test.each([
  ["soap-env:Client.0102", "Usuario o contraseña incorrectos", 102],
  ["Client.2335", "", 2335],
  ["soap:Client", "1033 El comprobante fue registrado", 1033],
  ["S:Server", "Connection refused: e-factura:7001", 0],
  ["S:Server", "ORA-12514: TNS:listener", 0],
])("the fault %s, %s is number %d", (code, text, number) => {
  expect(faultNumber(code, text)).toBe(number);
});
