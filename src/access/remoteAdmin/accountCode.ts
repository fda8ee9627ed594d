import { codeNeededText } from "#core/device/accountProof";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { hostedEmail } from "../session/hostedSession";
import { cloudOfflineText, serverTroubleText } from "../session/serverTrouble";
import { isCodeOnItsWay, sendAdminCode, verifyAdminCode } from "./adminCode";
import { OpenQuestion } from "./openQuestion";
import { remoteAdminTenantId } from "./remoteAdminMarker";

// A manager who signed in with his password alone does something that takes a code, too: he types it in where he is.

/** Asks whoever has the address for the code. The answer is null once it was right, else why there is none. */
export const accountCodeQuestion = new OpenQuestion<string, string | null>();

let asking: Promise<string | null> | null = null;

export function askForAccountCode(): Promise<string | null> {
  asking ??= sendAndAsk().finally(() => {
    asking = null;
  });
  return asking;
}

async function sendAndAsk(): Promise<string | null> {
  const email = hostedEmail();
  if (!email) return codeNeededText;
  const problem = isCodeOnItsWay(email) ? null : await sendAdminCode(email);
  return problem ?? accountCodeQuestion.ask(email);
}

/** A right code begins another sign-in, in the same business. Answers the sentence to show when it was wrong. */
export async function enterAccountCode(
  email: string,
  code: string,
  client: BackendClient = backendClient,
): Promise<string | null> {
  const { data: before } = await client.auth.getSession();
  const refusal = await verifyAdminCode(email, code, Date.now(), client);
  return refusal ?? goOnInBusiness(before.session, client);
}

/**
 * Sends a code to the address that the signed-in manager's account is to have. Whoever only typed her password proves the
 * one that it has first. Answers why it wasn't sent, or null.
 */
export async function sendAddressCode(
  address: string,
  client: BackendClient = backendClient,
  prove = askForAccountCode,
): Promise<string | null> {
  const send = () => client.auth.updateUser({ email: address });
  let { error } = await send();
  if (error?.code === "reauthentication_needed") {
    const problem = await prove();
    if (problem) return problem;
    ({ error } = await send());
  }
  return error && (serverTroubleText(error, cloudOfflineText) ?? error.message);
}

/** With the right code the account has the address, and so has all that it manages. Answers why not, or null. */
export async function enterAddressCode(
  address: string,
  code: string,
  client: BackendClient = backendClient,
): Promise<string | null> {
  const { data: before } = await client.auth.getSession();
  const otp = { email: address, token: code.trim(), type: "email_change" } as const;
  const { error } = await client.auth.verifyOtp(otp);
  if (error) return serverTroubleText(error, cloudOfflineText) ?? error.message;
  await client.rpc("confirm_admin_device_trust");
  await goOnInBusiness(before.session, client); // the address has changed, whatever becomes of this
  return null;
}

/** The sign-in that a code began takes the place of the former one. */
async function goOnInBusiness(
  former: { readonly access_token: string } | null,
  client: BackendClient,
): Promise<string | null> {
  const tenantId = remoteAdminTenantId();
  const { error } = await client.rpc(
    "start_remote_admin_session",
    tenantId ? { p_tenant_id: tenantId } : {},
  );
  if (former) void client.auth.admin.signOut(former.access_token, "local").catch(() => {}); // nobody uses it any more
  return error?.message ?? null;
}
