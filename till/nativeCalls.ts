import { existsSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { sha256 } from "./application/release";
import { writeWhole } from "./files";
import { packedFile } from "./packedFiles";
import { openTillFolder } from "./tillFolder";

type NativeFunction = ((...args: unknown[]) => number) & { async(...args: unknown[]): void };

/** What we use of the module that calls the libraries of Windows. */
export interface NativeCalls {
  load(library: string): {
    func(
      convention: string,
      name: string,
      result: string,
      args: readonly unknown[],
    ): NativeFunction;
  };
  struct(name: string, members: Record<string, string>): unknown;
  proto(convention: string, name: string, result: string, args: readonly unknown[]): unknown;
  pointer(type: unknown): unknown;
  array(type: unknown, length: number): unknown;
  out(type: unknown): unknown;
  decode(pointer: unknown, type: unknown): unknown;
  decode(pointer: unknown, offset: number, type: unknown): unknown;
  call(method: unknown, type: unknown, ...args: unknown[]): number;
}

let native: NativeCalls | undefined;

/** Only the packed program has the module, and can load it only from a file. */
export function loadNativeCalls(): NativeCalls | undefined {
  const content = packedFile("koffi.node");
  if (!native && content) {
    // Windows lets nobody replace a file that another program has loaded.
    const path = join(openTillFolder(), `koffi-${sha256(content).slice(0, 8)}.node`);
    if (!existsSync(path)) writeWhole(path, content);
    native = createRequire(path)(path) as NativeCalls;
  }
  return native;
}
