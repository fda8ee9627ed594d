/*
 * Follows a sent request until it is granted, refused, expired or cancelled. While one is pending,
 * an effect looks at once, every 15 seconds, and when the window gets focus or the connection
 * returns. An approved request is redeemed and passed to onGranted; an ending clears it and leaves
 * a notice. The isSettling flag, shared by looking, redeeming, cancelling and resending, keeps a
 * look from acting while one of the others is at work.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { TenantId } from "#core/db/records/ids";
import { businessDeviceHeaders } from "#core/device/deviceIdentity";
import type { DeviceState } from "#core/device/deviceState";
import { accessRequestEnd, type PendingAccessRequest, secondsUntil } from "./accessRequestRules";
import {
  type Asker,
  cancelDeviceAccess,
  pollDeviceAccess,
  redeemDeviceAccess,
  requestDeviceAccess,
  sendAccessNotice,
} from "./accessRequests";
import { fetchDeviceStatus } from "./deviceStatus";
import { clearPendingAccessRequest, readPendingAccessRequest } from "./pendingAccessRequest";
import { forgetCredentials, rememberedCredentials } from "./rememberedCredentials";

const pollMs = 15_000;

export type OnAccessGranted = (state: DeviceState, businessId: TenantId | null) => Promise<void>;

export type DeviceAccessRequest = ReturnType<typeof useDeviceAccessRequest>;

/** The request for access that this device has sent, through a reload too, until it ends in one way or the other. */
export function useDeviceAccessRequest(onGranted: OnAccessGranted) {
  const [pending, setPending] = useState(readPendingAccessRequest);
  const [notice, setNotice] = useState<string | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  // A ref and not state, because a look already waiting for its poll must see the change at once,
  // without a new render.
  const isSettling = useRef(false);

  function finish(text: string | null) {
    clearPendingAccessRequest();
    // Only an ending forgets the credentials. A grant leaves them in memory, since they serve to
    // sign the person in afterwards.
    forgetCredentials();
    setPending(null);
    setNotice(text);
  }

  async function grant(request: PendingAccessRequest, state: DeviceState) {
    // Comes before the clearing: if it fails, pending stays set and the looks go on.
    await onGranted(state, request.businessId ?? null);
    clearPendingAccessRequest();
    setPending(null);
    setNotice(null);
  }

  async function redeem(request: PendingAccessRequest) {
    isSettling.current = true;
    try {
      const answer = await redeemDeviceAccess(request);
      if (answer.ok) await grant(request, answer.value);
      else setNotice(answer.error); // the next look tries again
    } finally {
      isSettling.current = false;
    }
  }

  // An effect event sees the latest onGranted without being a dependency, so a new callback
  // doesn't restart the timer.
  const look = useEffectEvent(async (request: PendingAccessRequest, isOver: () => boolean) => {
    if (isSettling.current) return;
    const poll = await pollDeviceAccess(request);
    // Asked again because a cancel, a redemption or a change of request may have begun during the
    // poll, and its result would then be out of date.
    if (isSettling.current || isOver()) return;
    if (poll?.status === "APPROVED") return redeem(request);

    // Picked up already: the answer to that got lost on its way.
    const state = poll?.status === "REDEEMED" ? await ownStatus(request) : null;
    if (isOver()) return;
    if (state?.status === "APPROVED") return grant(request, state);

    // The time left counts even when poll is null, so the decision doesn't rest on the backend's
    // answer alone.
    const end = accessRequestEnd(poll, secondsUntil(request.expiresAt, Date.now()));
    if (end) finish(end);
  });

  useEffect(() => {
    if (!pending) return;
    const over = new AbortController();
    const lookNow = () => void look(pending, () => over.signal.aborted);
    lookNow();
    const timer = setInterval(lookNow, pollMs);
    // The controller itself serves as the options object, from which the listener takes its
    // signal. One abort thus removes both listeners and makes isOver true for looks still under
    // way.
    window.addEventListener("online", lookNow, over);
    window.addEventListener("focus", lookNow, over);
    return () => {
      clearInterval(timer);
      over.abort();
    };
  }, [pending]);

  /** Answers whether the request went out. */
  async function send(asker: Asker, deviceName: string, businessId?: TenantId): Promise<boolean> {
    setIsBusy(true);
    setNotice(null);
    try {
      const answer = await requestDeviceAccess(asker, deviceName, businessId);
      // The new object restarts the effect, which looks at the new request straight away.
      if (answer.ok) setPending(answer.value);
      else setNotice(answer.error);
      return answer.ok;
    } finally {
      setIsBusy(false);
    }
  }

  /** The same for somebody who is signed in. Answers why it couldn't be sent, or null. */
  async function notify(email: string, deviceName: string): Promise<string | null> {
    const answer = await sendAccessNotice(email, deviceName);
    if (!answer.ok) return answer.error;
    setNotice(null);
    setPending(answer.value);
    return null;
  }

  async function cancel(): Promise<void> {
    if (!pending) return;
    await whileNobodyLooks(async () => {
      await cancelDeviceAccess(pending);
      finish(null);
    });
  }

  async function resend(): Promise<void> {
    if (!pending) return;
    const { email, deviceName, businessId } = pending;
    await whileNobodyLooks(async () => {
      await cancelDeviceAccess(pending);
      const credentials = rememberedCredentials();
      // The password lives only in memory, so after a reload there is nothing to send again with
      // and the person has to type it. Both addresses were normalized when stored, so they compare
      // directly.
      if (credentials?.email === email) await send(credentials, deviceName, businessId);
      else finish("Escribe de nuevo tu correo y contraseña para enviar la solicitud.");
    });
  }

  /** A request that is being taken back would seem to have been cancelled by somebody else. */
  async function whileNobodyLooks(work: () => Promise<void>): Promise<void> {
    setIsBusy(true);
    // Set before the work starts, so a look that is mid-poll stops at its second check instead of
    // reporting the cancellation as an ending.
    isSettling.current = true;
    await work();
    isSettling.current = false;
    setIsBusy(false);
  }

  return {
    pending,
    notice,
    isBusy,
    send,
    notify,
    resend,
    cancel,
  };
}

/**
 * The headers make the backend answer for the identity that asked, which may not be the active
 * one. Passing undefined keeps the default time limit of 8 seconds.
 */
const ownStatus = async ({ businessId }: PendingAccessRequest): Promise<DeviceState | null> =>
  fetchDeviceStatus(undefined, await businessDeviceHeaders(businessId));
