import { isAndroidShell } from "./nativeHost";

export interface FileToDeliver {
  readonly filename: string;
  readonly content: Blob | string | Uint8Array<ArrayBuffer>;
  readonly mimeType: string;
}

/**
 * downloaded: the browser took the file · unsupported: this page can't start downloads ·
 * shared: the share sheet was used · cancelled: the person closed the share sheet.
 */
export type DeliveryOutcome = "downloaded" | "unsupported" | "shared" | "cancelled";

/** Hands a finished file to the person: a download, or the share sheet in the Android host. */
export async function saveOrShareFile(file: FileToDeliver): Promise<DeliveryOutcome> {
  const filename = safeFileName(file.filename);
  const data = toBlob(file);
  return isAndroidShell() ? shareFile(filename, data) : downloadFile(filename, data);
}

/** The name without anything that a file system refuses or reads as a path. */
export function safeFileName(name: string): string {
  const safeName = name
    // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what must go
    .replace(/[\\/:*?"<>|\u0000-\u001f]/g, "_")
    .replace(/\s+/g, " ")
    .trim()
    .replace(/^\.+/, "");
  return safeName || "archivo";
}

function toBlob({ content, mimeType }: FileToDeliver): Blob {
  if (content instanceof Blob) return content;
  const isPlainText = typeof content === "string" && mimeType.startsWith("text/");
  return new Blob([content], { type: isPlainText ? `${mimeType};charset=utf-8` : mimeType });
}

function downloadFile(filename: string, data: Blob): DeliveryOutcome {
  if (typeof URL.createObjectURL !== "function") return "unsupported";

  const address = URL.createObjectURL(data);
  const link = document.createElement("a");
  link.href = address;
  link.download = filename;
  link.rel = "noopener";
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), 30_000); // slow devices read it well after the click
  return "downloaded";
}

async function shareFile(filename: string, data: Blob): Promise<DeliveryOutcome> {
  const [{ Filesystem, Directory }, { Share }] = await Promise.all([
    import("@capacitor/filesystem"),
    import("@capacitor/share"),
  ]);
  const { uri } = await Filesystem.writeFile({
    path: `exportaciones/${filename}`,
    data: await toBase64(data),
    directory: Directory.Cache,
    recursive: true,
  });
  try {
    await Share.share({ title: filename, files: [uri], dialogTitle: "Guardar o enviar" });
    return "shared";
  } catch (error) {
    if (error instanceof Error && /cancel/i.test(error.message)) return "cancelled";
    throw error;
  }
}

async function toBase64(data: Blob): Promise<string> {
  const bytes = new Uint8Array(await data.arrayBuffer());
  const sliceLength = 32_768; // more arguments than this overflow the stack of small devices
  let text = "";
  for (let start = 0; start < bytes.length; start += sliceLength) {
    text += String.fromCharCode(...bytes.subarray(start, start + sliceLength));
  }
  return btoa(text);
}
