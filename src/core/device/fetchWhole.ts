const silenceLimitMs = 120_000;

/**
 * Like `fetch`, but the answer has arrived whole, or the request fails as one without a connection does. A connection
 * that died quietly (another Wi-Fi, a router without line) would else hold up everything behind it for many minutes.
 */
export async function fetchWhole(
  address: RequestInfo | URL,
  options: RequestInit,
): Promise<Response> {
  const { signal, body } = options;
  const silence = new AbortController();
  const giveUp = () => silence.abort();
  signal?.addEventListener("abort", giveUp);
  // What is large may take long to send, at 4 characters a millisecond.
  let timer = setTimeout(giveUp, silenceLimitMs + (typeof body === "string" ? body.length / 4 : 0));

  try {
    signal?.throwIfAborted();
    const response = await fetch(address, { ...options, signal: silence.signal });
    const parts: Uint8Array<ArrayBuffer>[] = [];
    const reader = response.body?.getReader();
    for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
      parts.push(part.value);
      clearTimeout(timer);
      timer = setTimeout(giveUp, silenceLimitMs);
    }
    return new Response(parts.length > 0 ? new Blob(parts) : null, response);
  } catch (error) {
    if (signal?.aborted) throw signal.reason;
    throw new TypeError("Failed to fetch", { cause: error });
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener("abort", giveUp);
  }
}
