/*
 * Wraps the backend calls through which a device gains access: requests that carry a password go
 * to the function device-access-check, the others to procedures via rpc. A request that went out
 * ends in keepRequest, which stores it with its id, expiry and nonce. Polling, cancelling and
 * redeeming need that id and nonce again and run through callForRequest under the identity that
 * asked. Cancelling and redeeming drop the stored copy once the backend has agreed. Failures come
 * back as an answer with ok false, except that polling turns them into null and decideDeviceAccess
 * throws.
 */
import { failed } from "#core/answer";
import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import {
  activeDeviceBusinessId,
  activeDeviceIdentity,
  businessDeviceHeaders,
  type DeviceHeaders,
} from "#core/device/deviceIdentity";
import { collectDeviceInfo } from "#core/device/deviceInfo";
import type { DeviceState } from "#core/device/deviceState";
import { isNetworkFailure } from "#core/device/networkFailure";
import { normalizeEmail } from "#core/emailRules";
import { secureHex } from "#core/secureRandom";
import {
  type AccessAnswer,
  accessException,
  accessFailure,
  offline,
  unconfirmed,
  withHeaders,
} from "./accessAnswers";
import {
  type AccessPoll,
  type AccessRequestStatus,
  accessRequestStatuses,
  type PendingAccessRequest,
  validateAccessRequestInput,
} from "./accessRequestRules";
import { parseDeviceStatus } from "./deviceStatus";
import { clearPendingAccessRequest, savePendingAccessRequest } from "./pendingAccessRequest";

// A person asks on a new device, an administrator decides on another one, and this device picks its access up.

export interface Asker {
  readonly email: string;
  readonly password: string;
}

/** The business that e-mail and password belong to. */
export async function checkAccessCredentials(
  { email, password }: Asker,
  backend = backendClient,
): Promise<AccessAnswer<{ readonly businessId: TenantId; readonly tenantId: TenantId }>> {
  const body = { step: "check", email: normalizeEmail(email), password };
  const answer = await callDeviceAccessCheck(body, undefined, backend);
  if (!answer.ok) return answer;
  const { businessId, tenantId } = answer.value;
  // The answer's fields are unknown until checked here, so a reply without both ids counts as
  // unconfirmed even if it said ok.
  if (typeof businessId !== "string" || typeof tenantId !== "string") return unconfirmed;
  return { ok: true, value: { businessId, tenantId } };
}

/** Asks for access with an account. For a business beside the device's own, with the identity that it has there. */
export async function requestDeviceAccess(
  { email, password }: Asker,
  deviceName: string,
  businessId?: TenantId,
  backend = backendClient,
): Promise<AccessAnswer<PendingAccessRequest>> {
  // Input that breaks the rules is answered here, before a nonce is made or anything is sent.
  const mistake = validateAccessRequestInput(email, deviceName);
  if (mistake) return failed(mistake);

  const asked = { email: normalizeEmail(email), deviceName: deviceName.trim() };
  // The nonce ties the later calls to this request: it is sent now, stored with the request and
  // handed over again as p_nonce. With another nonce a poll reads EXPIRED, as the tests show.
  const nonce = secureHex(32);
  const headers = await businessDeviceHeaders(businessId);
  const answer = await callDeviceAccessCheck(
    { step: "request", ...asked, password, nonce, deviceInfo: collectDeviceInfo() },
    headers,
    backend,
  );
  if (!answer.ok) return answer;
  const { requestId, expiresAt } = answer.value;
  // Has to name the identity that the call went out under: the one in the headers if there are
  // some, otherwise the active one.
  const deviceId = headers?.["x-device-id"] ?? activeDeviceIdentity().deviceId;
  // Without a businessId the key is left out altogether, and callForRequest later passes undefined
  // to businessDeviceHeaders, just as this call did.
  const sent = { ...asked, nonce, deviceId, ...(businessId && { businessId }) };
  return keepRequest(sent, requestId, expiresAt);
}

/** Tells the administrators that the signed-in person wants this device as a cash register. */
export async function sendAccessNotice(
  email: string,
  deviceName: string,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<AccessAnswer<PendingAccessRequest>> {
  const mistake = validateAccessRequestInput(email, deviceName);
  if (mistake) return failed(mistake);

  const asked = { email: normalizeEmail(email), deviceName: deviceName.trim() };
  const nonce = secureHex(32);
  try {
    const { data, error } = await backend.rpc("request_device_access", {
      p_email: asked.email,
      p_device_name: asked.deviceName,
      p_nonce: nonce,
      p_device_info: collectDeviceInfo(),
    });
    // A failed call can show itself in two ways, as an error in the result or as an exception, and
    // both end as an answer. The caller needs no try of its own for them.
    if (error) return accessFailure(error.message);
    const [row] = rowsOf(data);
    // The answer is for the identity that asked, whoever signs in then.
    const businessId = activeDeviceBusinessId();
    const { deviceId } = activeDeviceIdentity();
    const sent = { ...asked, nonce, deviceId, ...(businessId && { businessId }) };
    return keepRequest(sent, row?.request_id, row?.expires_at);
  } catch (cause) {
    return accessException(cause);
  }
}

/** Was the request answered? Null when the backend couldn't be asked. */
export async function pollDeviceAccess(
  request: PendingAccessRequest,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<AccessPoll | null> {
  const answer = await callForRequest("get_device_access", request, backend);
  // Null keeps "couldn't ask" apart from EXPIRED, so that a lost connection alone doesn't look
  // like the end of a request.
  if (!answer.ok) return null;
  const [row] = rowsOf(answer.value);
  // A status that isn't in the list, or no row at all, is read as EXPIRED. An id with the wrong
  // nonce therefore looks the same as a request that has run out.
  const isKnown = accessRequestStatuses.includes(row?.status as AccessRequestStatus);
  return {
    status: isKnown ? (row?.status as AccessRequestStatus) : "EXPIRED",
    decisionNote: typeof row?.decision_note === "string" ? row.decision_note : null,
  };
}

/**
 * Takes the request back at the backend first and forgets it here afterwards. If the call fails
 * the stored copy stays, so the id and nonce needed for another try aren't lost.
 */
export async function cancelDeviceAccess(
  request: PendingAccessRequest,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<AccessAnswer<null>> {
  const answer = await callForRequest("cancel_device_access", request, backend);
  if (!answer.ok) return answer;
  clearPendingAccessRequest();
  return { ok: true, value: null };
}

/** Picks up an access that was granted. From then on this device is registered. */
export async function redeemDeviceAccess(
  request: PendingAccessRequest,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<AccessAnswer<DeviceState>> {
  const answer = await callForRequest("redeem_device_access", request, backend);
  if (!answer.ok) return answer;
  // Reached only when the backend has handed the access over. A request that is still PENDING is
  // refused above and stays stored for the next poll.
  clearPendingAccessRequest();
  return { ok: true, value: parseDeviceStatus(answer.value) };
}

/** An administrator lets a device in, or not. */
export async function decideDeviceAccess(
  requestId: string,
  isApproved: boolean,
  note?: string | null,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<void> {
  // The note is trimmed, and a blank one becomes null: " Hoy no. " arrives as "Hoy no.", "  " as
  // null. A request that was already answered or cancelled comes back as an error, which is thrown
  // below.
  const { error } = await backend.rpc("decide_device_access", {
    p_request_id: requestId,
    p_approve: isApproved,
    p_note: note?.trim() || null,
  });
  if (!error) return;
  const isOffline = isNetworkFailure(error.message);
  throw new Error(isOffline ? "Sin conexión con la nube. Intente de nuevo." : error.message);
}

/** Runs a procedure on a request, as the identity that made it. */
async function callForRequest(
  procedure: "get_device_access" | "cancel_device_access" | "redeem_device_access",
  { requestId, nonce, businessId }: PendingAccessRequest,
  backend: Pick<BackendClient, "rpc">,
): Promise<AccessAnswer<unknown>> {
  try {
    // Inside the try, so that a failure to build the headers also becomes an answer instead of a
    // rejected promise.
    const headers = await businessDeviceHeaders(businessId);
    const call = backend.rpc(procedure, { p_request_id: requestId, p_nonce: nonce });
    const { data, error } = await withHeaders(call, headers);
    return error ? accessFailure(error.message) : { ok: true, value: data };
  } catch (cause) {
    return accessException(cause);
  }
}

/**
 * Posts one step ("check" or "request") and sorts the outcome: ok true gives the whole body as a
 * row, a text in error becomes the message, and anything else is unconfirmed. The fields of the
 * row are still unchecked, which is left to the callers.
 */
async function callDeviceAccessCheck(
  body: Readonly<Record<string, unknown>>,
  headers: DeviceHeaders | undefined,
  backend: Pick<BackendClient, "callFunction">,
): Promise<AccessAnswer<Row>> {
  try {
    const response = await backend.callFunction("device-access-check", body, headers);
    // A body that isn't JSON, or is null, becomes an empty object. It then falls through to
    // unconfirmed and not into the catch below, which would report the device as offline.
    const answer = ((await response.json().catch(() => null)) ?? {}) as Row;
    if (answer.ok === true) return { ok: true, value: answer };
    const refusal = typeof answer.error === "string" ? failed(answer.error) : unconfirmed;
    // The extra flag lets a caller tell a wrong e-mail or password from other refusals without
    // comparing message texts.
    return answer.code === "credentials" ? { ...refusal, badCredentials: true } : refusal;
  } catch {
    return offline;
  }
}

/**
 * Last step of both ways of asking. Nothing is saved unless id and expiry are both strings,
 * because a request without them could be neither polled nor timed.
 */
function keepRequest(
  sent: Omit<PendingAccessRequest, "requestId" | "expiresAt">,
  requestId: unknown,
  expiresAt: unknown,
): AccessAnswer<PendingAccessRequest> {
  if (typeof requestId !== "string" || typeof expiresAt !== "string") return unconfirmed;
  const request = { ...sent, requestId, expiresAt };
  savePendingAccessRequest(request);
  return { ok: true, value: request };
}

type Row = Readonly<Record<string, unknown>>;

/**
 * Anything but an array counts as no rows. The callers then read undefined from the first row,
 * which ends as unconfirmed when sending and as EXPIRED when polling.
 */
const rowsOf = (data: unknown): readonly Row[] => (Array.isArray(data) ? (data as Row[]) : []);
