import { createHash } from "node:crypto";
import { type BlockList, isIPv6 } from "node:net";
import type { Context } from "hono";
import type { ServerEnv } from "./serverEnv";
import { isLoopback, type Settings } from "./settings";

type RequestContext = Context<ServerEnv>;

const proxyHeaders = ["forwarded", "x-forwarded-for", "x-forwarded-host", "x-real-ip", "via"];

/**
 * Whether a request seems to come from this very computer during development. A proxy in front of the server looks local
 * too. Many are known by their headers, or by the old HTTP/1.0, but not all: nothing may rest on this that opens a
 * shop's accounts.
 */
export function isLocalDevelopment(context: RequestContext, { isDevelopment }: Settings): boolean {
  const { incoming } = context.env;
  return (
    isDevelopment &&
    isLoopback(new URL(context.req.url).hostname) &&
    isPrivate(incoming.socket.remoteAddress) &&
    incoming.httpVersion !== "1.0" &&
    !proxyHeaders.some((header) => context.req.header(header))
  );
}

/** Whether the stand-in for Google's page answers here. */
export const offersGoogle = (context: RequestContext, settings: Settings): boolean =>
  settings.hasTestGoogle && isLocalDevelopment(context, settings);

/** Where a request comes from, for counting attempts. */
export interface Origin {
  /** The network address. */
  readonly sender: string;
  /** The digest of the device's identity, as the database has it, in hexadecimal digits; empty when it has none. */
  readonly device: string;
}

/** What tells one asker from another: the device, or where there is none, the address. */
export const placeOf = ({ device, sender }: Origin): string => device || sender;

export function originOf(context: RequestContext, proxies: BlockList): Origin {
  const { remoteAddress } = context.env.incoming.socket;
  const deviceId = context.req.header("x-device-id");
  const secret = context.req.header("x-device-secret");
  const hasIdentity = deviceId && secret && secret.length >= 43 && secret.length <= 200;
  return {
    sender: senderOf(remoteAddress, context.req.header("x-forwarded-for"), proxies),
    device: hasIdentity ? createHash("sha256").update(`${deviceId}:${secret}`).digest("hex") : "",
  };
}

/** Only the operator's proxies may speak for somebody else: whoever shares the network could invent a sender. */
export function senderOf(peer = "", forwardedFor = "", proxies: BlockList): string {
  const forwarded = forwardedFor.split(",").at(-1)?.trim();
  const isProxy = proxies.check(peer, isIPv6(peer) ? "ipv6" : "ipv4");
  return networkOf((forwarded && isProxy ? forwarded : peer).slice(0, 50));
}

/** Whoever has one IPv6 address has countless others: their first half is what counts. */
function networkOf(address: string): string {
  if (!address.includes(":") || address.includes(".")) return address.replace(/^::ffff:/i, "");
  const [start = ""] = address.split("::");
  return [...start.split(":"), "0", "0", "0", "0"].slice(0, 4).join(":");
}

/** Whoever has one IPv6 network mostly has many, side by side: what they have in common. Else the sender itself. */
export const neighboursOf = (sender: string): string => sender.split(":").slice(0, 3).join(":");

const isPrivate = (address = "") =>
  /^(::ffff:)?(127\.|10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.)|^::1$|^f[cd]/i.test(address);

/**
 * Where a sign-in may return to with its tokens: this site, or during development any page of this
 * computer. Any other address would hand the account to a stranger; it becomes the site itself.
 */
export function returnAddress(
  wanted: string | undefined,
  siteUrl: string,
  settings: Settings,
): string {
  const url = URL.parse(wanted ?? "");
  const isAllowed =
    url !== null &&
    /^https?:$/.test(url.protocol) &&
    (url.origin === new URL(siteUrl).origin ||
      (settings.isDevelopment && isLoopback(url.hostname)));
  return isAllowed ? url.href : siteUrl;
}
