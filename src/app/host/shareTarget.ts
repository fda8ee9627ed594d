// Files that another application shares into Zelto, for example a supplier's invoice. The host
// answers each file once, so a file it gave is kept here until a screen takes it.

import { callZeltoPlugin, hasZeltoPlugin, listenToZeltoPlugin } from "./zeltoPlugins";

let pendingFile: File | null = null;
const subscribers = new Set<() => void>();

/** The shared file that waits for a screen, or null. It is handed out once. */
export function takeSharedFile(): File | null {
  const file = pendingFile;
  pendingFile = null;
  return file;
}

/** Calls the listener whenever a new file is ready to be taken; answers a function that removes it. */
export function subscribeSharedFile(listener: () => void): () => void {
  const call = () => listener();
  subscribers.add(call);
  return () => subscribers.delete(call);
}

let receiver: (() => void) | null = null;
let unreceivedFile: File | null = null;

/**
 * Collects shared files while the signed-in person may open them, and calls `onShared` for each.
 * Answers a function that stops. A file that the host gives out after that waits for the next one
 * who may open it.
 */
export function receiveSharedFiles(onShared: () => void): () => void {
  const call = () => onShared();
  receiver = call;
  handOver(unreceivedFile);
  void collectSharedFile();
  const stopListening = listenToZeltoPlugin("ZeltoShareTarget", "shareReceived", collectSharedFile);

  return () => {
    stopListening();
    if (receiver === call) receiver = null;
  };
}

async function collectSharedFile(): Promise<void> {
  if (!hasZeltoPlugin("ZeltoShareTarget")) return;
  try {
    handOver(parseSharedFile(await callZeltoPlugin("ZeltoShareTarget", "consume")));
  } catch {
    // Nothing was shared that we could read.
  }
}

function handOver(file: File | null): void {
  if (!file) return;
  unreceivedFile = receiver ? null : file;
  if (!receiver) return;

  pendingFile = file;
  for (const subscriber of [...subscribers]) subscriber();
  receiver();
}

function parseSharedFile(answer: unknown): File | null {
  const { mimeType, data } = (answer ?? {}) as Record<string, unknown>;
  if (typeof mimeType !== "string" || typeof data !== "string" || !mimeType || !data) return null;
  const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
  const name = mimeType === "application/pdf" ? "factura.pdf" : "factura";
  return new File([bytes], name, { type: mimeType });
}
