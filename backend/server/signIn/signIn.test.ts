/*
 * Runs sign-in through the client library's auth calls against a test backend, from sign-up and
 * mailed codes to links, sessions and address changes. Mails are read back with `lastCode` and
 * `lastLink`, which give an empty string where none was sent. `newDevice()` gives a connection a
 * device of its own, and the tests on codes depend on which device asks. Most steps build on the
 * one before: a refused attempt comes first to show that it leaves the later, right one possible.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { newDevice } from "../../../testing/backend/testBackend";

/**
 * Shared by the tests of this file, so each call of `newEmail` gives another address: persona-1,
 * then persona-2. Accounts, codes and counted attempts of one test so stay apart from those of the
 * next.
 */
let count = 0;
const newEmail = () => `persona-${++count}@ejemplo.pe`;
const password = "pan con mantequilla";

describeBackend("Sign-in", (backend) => {
  test("a sign-up is confirmed by the mailed code and stays signed in", async () => {
    const { auth } = backend().connect(newDevice());
    const email = newEmail();

    const signUp = await auth.signUp({ email, password });
    expect(signUp.data.user?.identities).toHaveLength(1);
    expect(signUp.data.session).toBeNull();
    // The password of a sign-up isn't stored before the code comes back, so even the right one
    // gets the same answer as a wrong one.
    const early = await auth.signInWithPassword({ email, password });
    expect(early.error?.message).toBe("Correo o contraseña incorrectos.");

    // A wrong code matches no stored digest and so deletes nothing: the mailed one still works in
    // the next call.
    const wrong = await auth.verifyOtp({ email, token: "12", type: "signup" });
    expect(wrong.error?.message).toBe("El código es incorrecto o venció. Pide otro.");
    const verified = await auth.verifyOtp({
      email,
      token: backend().lastCode(email),
      type: "signup",
    });
    expect(verified.error).toBeNull();
    expect(verified.data.user?.email).toBe(email);

    // Called without a token, this renews the session that `verifyOtp` left in the client.
    const renewed = await auth.refreshSession();
    expect(renewed.data.user?.email).toBe(email);
    expect((await auth.getUser()).data.user?.email).toBe(email);
  });

  test("who signs up doesn't learn whether the address has an account", async () => {
    const [known, unknown] = [newEmail(), newEmail()];
    const id = await backend().addAccount(known, password);
    // Each question comes from a new device. The password has 10 characters, so the minimum of 8
    // can't be what makes the answers differ.
    const ask = async (email: string) => {
      const { data, error } = await connectDevice().auth.signUp({ email, password: "otra clave" });
      expect(error).toBeNull();
      return data.user;
    };
    // Starts with the real account's id, so an answer that gives it away fails. Later ids join in,
    // because an id that came back the second time would also tell that something is stored.
    const seen: unknown[] = [id];
    // Each address is asked about twice: the second time, the unknown one has an unconfirmed
    // account from the first, and the answer must not show it.
    for (const email of [known, known, unknown, unknown]) {
      const user = await ask(email);
      expect(seen).not.toContain(user?.id);
      seen.push(user?.id);
      // The date must lie within the last ten minutes (600,000 ms), as a stored one could tell an
      // account's age. A missing date parses to NaN, which fails the comparison too.
      expect(Date.now() - Date.parse(user?.created_at ?? "")).toBeLessThan(600_000);
      expect(user).toEqual({
        ...{ id: user?.id, aud: "authenticated", role: "authenticated", email },
        app_metadata: { provider: "email", providers: ["email"] },
        user_metadata: {},
        identities: [{ id: user?.id, user_id: user?.id, provider: "email" }],
        created_at: user?.created_at,
      });
    }
    // Only the mailbox learns the difference: the known address got a notice without a code, the
    // unknown one a code.
    expect(backend().lastCode(known)).toBe("");
    expect(backend().lastCode(unknown)).not.toBe("");
  });

  test("a stranger who signs up the same address has no part in the account", async () => {
    const [owner, stranger] = [connectDevice().auth, connectDevice().auth];
    const email = newEmail();
    await owner.signUp({ email, password });
    const first = backend().lastCode(email);
    await stranger.signUp({ email, password: "la del intruso" });
    // Issuing a code leaves earlier ones in place, so the code of the owner and both of the
    // stranger's are stored side by side here.
    await stranger.resend({ type: "signup", email });
    const strangers = backend().lastCode(email);

    // Each code belongs to the device that asked for it: he can't guess at hers, and his is of no use to her.
    const enter = (auth: typeof owner, token: string) =>
      auth.verifyOtp({ email, token, type: "signup" });
    // The digest covers address, code and device. The right digits from the other device give
    // another digest, find no row and use nothing up.
    expect((await enter(stranger, first)).error).not.toBeNull();
    expect((await enter(owner, strangers)).error).not.toBeNull();
    await owner.resend({ type: "signup", email });
    expect(backend().lastCode(email)).not.toBe(strangers);
    // Redeeming one code deletes all sign-up codes of this address, the stranger's included.
    expect((await enter(owner, backend().lastCode(email))).error).toBeNull();

    // The account gets its first password here, from the session that the code opened. Neither
    // password given at sign-up was kept, which the two sign-ins below show.
    expect((await owner.updateUser({ password })).error).toBeNull();
    const signIn = (typed: string) => stranger.signInWithPassword({ email, password: typed });
    expect((await signIn("la del intruso")).error).not.toBeNull();
    expect((await signIn(password)).error).toBeNull();
  });

  test("a code by e-mail signs in once, and only where the password was right", async () => {
    const { auth } = connectDevice();
    const email = newEmail();
    await backend().addAccount(email, password);
    const send = () => auth.signInWithOtp({ email, options: { shouldCreateUser: false } });
    // This device has neither typed the right password nor signed in, so the request is refused
    // before a mail is counted or a code made.
    expect((await send()).error).toMatchObject({ code: "reauthentication_needed" });
    expect(backend().lastCode(email)).toBe("");

    // `checkPassword` notes the right password for this address and origin; that note is what lets
    // the next `send` through.
    await auth.signInWithPassword({ email, password });
    expect((await send()).error).toBeNull();
    const token = backend().lastCode(email);
    expect((await auth.verifyOtp({ email, token, type: "email" })).data.user?.email).toBe(email);
    // The first use deleted the row, so the same digits now count as wrong.
    expect((await auth.verifyOtp({ email, token, type: "email" })).error).not.toBeNull();
  });

  test("the recovery link opens a session that sets a new password and ends the others", async () => {
    const email = newEmail();
    await backend().addAccount(email, password);
    // This session exists to be ended: the new password below must close it.
    const elsewhere = backend().connect().auth;
    await elsewhere.signInWithPassword({ email, password });

    const redirectTo = `${backend().url}/`;
    await backend().connect().auth.resetPasswordForEmail(email, { redirectTo });
    const link = backend().lastLink(email);
    const back = await follow(link);
    expect(back.href.split("#")[0]).toBe(redirectTo);
    // Without `slice(1)` the "#" would become part of the first parameter's name.
    const tokens = new URLSearchParams(back.hash.slice(1));
    expect(tokens.get("type")).toBe("recovery");

    const { auth } = backend().connect();
    // The redirect only carries the tokens; a client has to take them over, as the page behind the
    // link would.
    await auth.setSession({
      access_token: tokens.get("access_token") ?? "",
      refresh_token: tokens.get("refresh_token") ?? "",
    });
    // Seven characters, one below the minimum. The length is checked before anything is hashed or
    // stored, so the session can try again.
    const short = await auth.updateUser({ password: "1234567" });
    expect(short.error?.message).toBe("La contraseña necesita al menos 8 caracteres.");
    const changed = await auth.updateUser({
      password: "clave nueva",
      data: { password_pending: false },
    });
    expect(changed.data.user?.user_metadata).toMatchObject({ password_pending: false });

    // `update` closes the account's other sessions after storing the new hash; the one that made
    // the change goes on.
    expect((await elsewhere.getUser()).error).not.toBeNull();
    expect((await auth.signInWithPassword({ email, password })).error).not.toBeNull();
    expect((await auth.signInWithPassword({ email, password: "clave nueva" })).error).toBeNull();
    // Following the link above used it up. A second visit still redirects, but with an error after
    // the "#" in place of tokens.
    expect(new URLSearchParams((await follow(link)).hash.slice(1)).get("error_code")).toBe(
      "otp_expired",
    );
  });

  test("whoever opens an invitation too late gets it again; a sign-up that nobody confirmed gets nothing", async () => {
    const [invited, stranger] = [newEmail(), newEmail()];
    // Written straight into the table, as neither account has been confirmed. The only difference
    // that matters is `password_pending`, by which `sendRecoveryLink` recognizes an invitation.
    // `$1` and `$2` each serve as id and address.
    await backend().database.query(
      `insert into auth.users (id, email, metadata) values ($1, $1, '{"password_pending": true}'), ($2, $2, '{}')`,
      [invited, stranger],
    );
    const { auth } = backend().connect();
    for (const email of [invited, stranger]) {
      // Both get the same answer, so who asks can't tell which address was sent something.
      expect((await auth.resetPasswordForEmail(email)).error).toBeNull();
    }
    const back = await follow(backend().lastLink(invited));
    expect(new URLSearchParams(back.hash.slice(1)).get("type")).toBe("invite");
    expect(backend().lastLink(stranger)).toBe("");
  });

  test("an account moves to another address by the code that is sent there, with all that it manages", async () => {
    const [store = "", branch = ""] = await backend().addBusiness({ branches: 1 });
    const [former, email, colleague] = [newEmail(), newEmail(), newEmail()];
    await backend().addManager(store, password, { email: former });
    await backend().addStaff(branch, { email: former, role: "ADMIN" });
    await backend().addStaff(branch, { email: colleague });
    const client = connectDevice();
    const { auth } = client;
    await auth.signInWithPassword({ email: former, password });

    // The session was opened by password alone, which isn't enough to move an account; `enterCode`
    // below adds the proof.
    expect((await auth.updateUser({ email })).error?.code).toBe("reauthentication_needed");
    await backend().enterCode(client, former);
    // An address can be taken in more than one way: `requireFreeAddress` first looks for a
    // confirmed account, then asks a database function about the rest.
    for (const taken of [colleague, "duena@zelto.test", await knownAddress()]) {
      expect((await auth.updateUser({ email: taken })).error).not.toBeNull();
    }
    expect((await auth.updateUser({ email })).error).toBeNull();
    const token = backend().lastCode(email);
    const guess = { email, token: "000000", type: "email_change" } as const;
    expect((await auth.verifyOtp(guess)).error?.code).toBe("otp_expired");
    // The right code from another device is refused as well, and stays usable on the device that
    // asked for it.
    const elsewhere = await connectDevice().auth.verifyOtp({ ...guess, token });
    expect(elsewhere.error?.code).toBe("otp_expired");
    // Sending the code and guessing at it have moved nothing yet.
    expect(await placesOf(former)).toEqual({ memberships: 1, records: 2 });

    // The code was stored under the former address, so redeeming it tells which account moves,
    // while the digest ties it to the new one.
    expect((await auth.verifyOtp({ ...guess, token })).data.user?.email).toBe(email);
    expect(await placesOf(email)).toEqual({ memberships: 1, records: 2 });
    expect(await placesOf(former)).toEqual({ memberships: 0, records: 0 });
    expect((await auth.signInWithPassword({ email, password })).error).toBeNull();
    expect((await auth.signInWithPassword({ email: former, password })).error).not.toBeNull();
  });

  async function knownAddress() {
    const email = newEmail();
    await backend().addAccount(email, password);
    return email;
  }

  async function placesOf(email: string) {
    // Postgres counts in bigint; the cast makes plain integers that `toEqual` can compare with
    // numbers. Deleted records are left out.
    const [places] = await backend().database.query(
      `select (select count(*)::int from tenant_members where email = $1) as memberships,
        (select count(*)::int from sync_records
          where entity = 'users' and deleted_at is null and data ->> 'email' = $1) as records`,
      [email],
    );
    return places;
  }

  test("a recovery link never leads away from the site", async () => {
    const email = newEmail();
    await backend().addAccount(email, password);
    const redirectTo = "https://ladron.example/";
    await backend().connect().auth.resetPasswordForEmail(email, { redirectTo });
    // The foreign address is replaced by the site's own rather than refused, so the link still
    // works.
    expect((await follow(backend().lastLink(email))).origin).toBe(backend().url);
  });

  test("signing out ends this device's session only", async () => {
    const email = newEmail();
    await backend().addAccount(email, password);
    const [till, phone] = [backend().connect().auth, backend().connect().auth];
    const onTill = await till.signInWithPassword({ email, password });
    await phone.signInWithPassword({ email, password });

    expect((await till.signOut({ scope: "local" })).error).toBeNull();
    // Taken from the sign-in's answer, because signing out clears the client's own session.
    // Passing it explicitly makes the server decide.
    const token = onTill.data.session?.refresh_token ?? "";
    expect((await till.refreshSession({ refresh_token: token })).error).not.toBeNull();
    expect((await phone.refreshSession()).error).toBeNull();
  });

  test("a refresh whose answer was lost can be repeated; a copied old token ends the session", async () => {
    const email = newEmail();
    await backend().addAccount(email, password);
    const { auth } = backend().connect();
    const { data } = await auth.signInWithPassword({ email, password });
    const refresh_token = data.session?.refresh_token ?? "";

    const first = await auth.refreshSession({ refresh_token });
    // The same old token again, as from a device that never got the first answer. It must receive
    // the same successor, not a second one.
    const repeated = await auth.refreshSession({ refresh_token });
    expect(repeated.data.session?.refresh_token).toBe(first.data.session?.refresh_token);
    // Using the successor shows that it arrived. From here on, the old token can only come from a
    // copy.
    expect((await auth.refreshSession()).error).toBeNull();
    expect((await auth.refreshSession({ refresh_token })).error).not.toBeNull();
    const newest = first.data.session?.refresh_token ?? "";
    // This token has been exchanged once, just like the old one when its repeat was accepted. That
    // it is refused now shows that the whole session has ended.
    expect((await auth.refreshSession({ refresh_token: newest })).error).not.toBeNull();
  });

  test("ten wrong passwords stop the guessing, even of the right one", async () => {
    const email = newEmail();
    await backend().addAccount(email, password);
    const { auth } = backend().connect();
    // Attempts 0 to 9 are ten wrong passwords; the eleventh try, with the right one, is refused
    // before the password is looked at.
    for (let attempt = 0; attempt < 10; attempt++) {
      await auth.signInWithPassword({ email, password: `intento ${attempt}` });
    }
    const { error } = await auth.signInWithPassword({ email, password });
    expect(error).toMatchObject({ status: 429 });
  });

  test("an account's own data stay small, however they come; its password changes all the same", async () => {
    const email = newEmail();
    await backend().addAccount(email, password);
    const client = connectDevice();
    const { auth } = client;
    await auth.signInWithPassword({ email, password });
    await backend().enterCode(client, email);
    const answers = [];
    // Every call adds another key, so the stored data grow by 700 characters each time. Five notes
    // (3,500) fit, a sixth (4,200) doesn't, and a refused one leaves the stored five as they are.
    for (let index = 0; index < 8; index++) {
      answers.push(await auth.updateUser({ data: { [`nota${index}`]: "x".repeat(700) } }));
    }
    expect(answers.map(({ error }) => error?.status ?? "stored")).toEqual([
      ...Array(5).fill("stored"),
      ...Array(3).fill(422),
    ]);
    // A change of password sends no new data, so full metadata must not stand in its way.
    expect((await auth.updateUser({ password: "otra clave buena" })).error).toBeNull();
  });

  test("a forged token counts for nothing, and doesn't keep a device from working", async () => {
    // Keeps header and signature of a real token and swaps the claims between them, so the
    // signature no longer fits. `exp` is in seconds and lies centuries ahead, so expiry can't be
    // the cause of the refusal.
    const [header, , signature] = (await signedIn()).split(".");
    const claims = { sub: "otra", role: "authenticated", email: "duena@zelto.test", exp: 9e9 };
    const body = Buffer.from(JSON.stringify(claims)).toString("base64url");
    const client = backend().connect(newDevice(), {
      Authorization: `Bearer ${header}.${body}.${signature}`,
    });
    // The request is served as if nobody were signed in: the claimed address yields no
    // invitations, and what needs an account asks for a sign-in.
    expect((await client.rpc("my_tenant_invites")).data).toEqual([]);
    expect((await client.rpc("begin_admin_device_trust")).error?.message).toContain(
      "Inicie sesión",
    );
    expect((await client.from("tenants").select("id").limit(1)).error).toBeNull();
  });

  // Tests above can use this constant because their bodies run only after the describe callback
  // has finished.
  const connectDevice = () => backend().connect(newDevice());

  async function signedIn() {
    const email = newEmail();
    await backend().addAccount(email, password);
    const { data } = await backend().connect().auth.signInWithPassword({ email, password });
    return data.session?.access_token ?? "";
  }
});

/** Where a link of an e-mail leads to. */
async function follow(link: string): Promise<URL> {
  // With "manual", fetch hands back the redirect itself, whose Location holds the tokens. Asking
  // uses the link up. Without a Location, `new URL` throws and the test fails.
  const answer = await fetch(link, { redirect: "manual" });
  return new URL(answer.headers.get("location") ?? "");
}
