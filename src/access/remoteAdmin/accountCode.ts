import { codeNeededText } from "#core/device/accountProof";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { hostedEmail } from "../session/hostedSession";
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
  if (refusal) return refusal;
  const tenantId = remoteAdminTenantId();
  const { error } = await client.rpc(
    "start_remote_admin_session",
    tenantId ? { p_tenant_id: tenantId } : {},
  );
  const former = before.session?.access_token;
  if (former) void client.auth.admin.signOut(former, "local").catch(() => {}); // nobody uses it any more
  return error?.message ?? null;
}
