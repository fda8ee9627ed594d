import { expect, test } from "vitest";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { openTestComputer } from "../../../testing/testComputer";
import { enterAccountCode } from "./accountCode";
import { sendAdminCode } from "./adminCode";
import { RemoteAdminService } from "./remoteAdminService";

const backend = await runningBackend();

test("a code that is wanted on the way leaves the manager in her business, in a sign-in that it proved", async () => {
  const [shop = ""] = await backend.addBusiness();
  const [email, password] = ["elena@oficina.pe", "una buena clave"];
  await backend.addManager(shop, password, { email, name: "Elena" });
  const { db, client } = openTestComputer(backend.url);
  const remote = new RemoteAdminService(db, client);
  await remote.signInWithPassword(email, password);
  await remote.verifyCodeAndEnter(email, backend.lastCode(email));
  await remote.signInWithPassword(email, password);
  await backend.database.query("delete from private.trusted_devices"); // the 30 days are over

  const before = (await client.auth.getSession()).data.session?.access_token;
  const setPassword = () => client.auth.updateUser({ password: "otra buena clave" });
  expect((await setPassword()).error?.code).toBe("reauthentication_needed");
  expect(await sendAdminCode(email, Date.now() + 60_000, client)).toBeNull();
  const code = backend.lastCode(email);
  const wrong = code === "000000" ? "000001" : "000000";
  expect(await enterAccountCode(email, wrong, client)).toContain("Código incorrecto");
  expect(await enterAccountCode(email, code, client)).toBeNull();

  expect((await client.from("tenants").select("id")).data).toEqual([{ id: shop }]);
  expect((await backend.connect().auth.getUser(before)).error).not.toBeNull();
  expect((await setPassword()).error).toBeNull();
});
