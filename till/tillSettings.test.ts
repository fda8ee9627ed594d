import { expect, test } from "vitest";
import { serverOrigin } from "./tillSettings";

test.each([
  ["https://caja.tienda.pe/descargar", "https://caja.tienda.pe"],
  ["http://127.0.0.1:4400", "http://127.0.0.1:4400"],
  ["http://caja.localhost:4400/", "http://caja.localhost:4400"],
  ["http://192.168.1.10:4400", "no cifra"],
  ["http://localhost.malo.pe", "no cifra"],
  ["ftp://tienda.pe", "no cifra"],
  ["tienda", "no es la dirección"],
])("a till of the server %s: %s", (address, expected) => {
  const answer = () => {
    try {
      return serverOrigin(address);
    } catch (error) {
      return (error as Error).message;
    }
  };
  expect(answer()).toContain(expected);
});
