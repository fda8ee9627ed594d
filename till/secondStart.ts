import { createHmac } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { Hono } from "hono";
import { hostPath } from "./hostRoutes";
import { randomToken, readKey } from "./tillFolder";

// Whatever program has the till's address could say that it is the till. The open one proves that it knows the key, which
// is never sent.

const path = `${hostPath}/otro-inicio`;

const proofOf = (key: string, speaker: "second" | "open", number: string): string =>
  createHmac("sha256", key).update(`${speaker} ${number}`).digest("base64url");

/** Where the open till hears of a second start. */
export const secondStarts = (key: string, bringToFront: () => void): Hono =>
  new Hono().post(path, async (context) => {
    const { number, proof } = await context.req.json().catch(() => ({}));
    if (proof !== proofOf(key, "second", String(number))) return context.text("", 403);
    bringToFront();
    return context.json({ proof: proofOf(key, "open", number) });
  });

/** The till is open already, or another program has its address. */
export async function bringOpenTillToFront(folder: string, origin: string): Promise<void> {
  // The first start may have begun a moment ago.
  for (let attempt = 0; attempt < 10; attempt++) {
    const key = readKey(folder);
    if (key && (await askOpenTill(key, origin))) return;
    await wait(250);
  }
  throw new Error(
    `Si Zelto está abierto, ciérralo y vuelve a abrirlo. Si no lo está, otro programa usa la dirección ${origin}, bajo la que esta caja guarda sus ventas: ciérralo. Si otra persona dejó abierta su sesión en esta computadora, puede ser su Zelto.`,
  );
}

async function askOpenTill(key: string, origin: string): Promise<boolean> {
  const number = randomToken();
  try {
    const answer = await fetch(origin + path, {
      method: "POST",
      body: JSON.stringify({ number, proof: proofOf(key, "second", number) }),
      signal: AbortSignal.timeout(2000),
    });
    return (await answer.json()).proof === proofOf(key, "open", number);
  } catch {
    return false;
  }
}
