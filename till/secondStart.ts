import { setTimeout as wait } from "node:timers/promises";
import { readKey } from "./tillFolder";

/** The till is open already, or another program has its address. */
export async function bringOpenTillToFront(folder: string, origin: string): Promise<void> {
  // The first start may have begun a moment ago.
  for (let attempt = 0; attempt < 10; attempt++) {
    const key = readKey(folder);
    if (key && (await askOpenTill(key, origin))) return;
    await wait(250);
  }
  throw new Error(
    `Otro programa usa la dirección ${origin}, bajo la que esta caja guarda sus ventas. Ciérralo y vuelve a abrir Zelto. Si otra persona dejó abierta su sesión en esta computadora, puede ser su Zelto.`,
  );
}

async function askOpenTill(key: string, origin: string): Promise<boolean> {
  try {
    const answer = await fetch(`${origin}/equipo/comandos/bring_to_front`, {
      method: "POST",
      headers: { "Content-Type": "application/json", "X-Zelto-Key": key },
      body: "{}",
      signal: AbortSignal.timeout(2000),
    });
    return (await answer.json()).value === true;
  } catch {
    return false;
  }
}
