import { join } from "node:path";
import { loadNativeCalls, type NativeCalls } from "../nativeCalls";

/** Folders of the user, by the numbers that Windows gives them. */
const places = { desktop: 0x10, menu: 0x02, autostart: 0x07 };

/** Puts Zelto on the desktop and in the menu, and lets it start with the computer. */
export function addWindowsIcons(program: string): void {
  const native = loadNativeCalls();
  if (!native) return;
  const shell = native.load("shell32.dll");
  const folderOf = shell.func("__stdcall", "SHGetFolderPathW", "int", [
    "void *",
    "int",
    "void *",
    "uint32",
    "void *",
  ]);
  const objects = loadObjects(native);
  for (const place of Object.values(places)) {
    const buffer = Buffer.alloc(2 * 260);
    if (folderOf(null, place, null, 0, buffer) !== 0) continue;
    const [folder = ""] = buffer.toString("utf16le").split("\0");
    writeShortcut(objects, program, join(folder, "Zelto.lnk"));
  }
}

/** Through the objects by which Windows itself writes shortcuts. Their methods are known by their places in a table. */
function writeShortcut(
  { create, method }: ReturnType<typeof loadObjects>,
  program: string,
  path: string,
): void {
  const created: unknown[] = [null];
  const inThisProcess = 1;
  if (create(guid(0x00021401), null, inThisProcess, guid(0x000214f9), created) !== 0) {
    throw new Error(`Zelto está instalado en ${program}, pero Windows no dejó crear su icono.`);
  }
  const [link] = created;
  const file: unknown[] = [null];
  method(link, 20, "setPath", program);
  method(link, 0, "queryInterface", guid(0x0000010b), file);
  method(file[0], 6, "save", path, 1);
  method(file[0], 2, "release");
  method(link, 2, "release");
}

function loadObjects(native: NativeCalls) {
  const library = native.load("ole32.dll");
  const pointer = "void *";
  const result = native.out("void **");
  const typeOf = (name: string, ...args: unknown[]) =>
    native.proto("__stdcall", name, "int", [pointer, ...args]);
  const methods = {
    setPath: typeOf("SetPath", "str16"),
    queryInterface: typeOf("QueryInterface", pointer, result),
    save: typeOf("Save", "str16", "int"),
    release: typeOf("Release"),
  };
  const oneThread = 2;
  library.func("__stdcall", "CoInitializeEx", "int", [pointer, "uint32"])(null, oneThread);
  return {
    create: library.func("__stdcall", "CoCreateInstance", "int", [
      pointer,
      pointer,
      "uint32",
      pointer,
      result,
    ]),
    method(object: unknown, place: number, name: keyof typeof methods, ...args: unknown[]) {
      const table = native.decode(object, pointer);
      return native.call(native.decode(table, 8 * place, pointer), methods[name], object, ...args);
    },
  };
}

/** The names of Windows' own objects differ only in their first number. */
function guid(first: number): Buffer {
  const bytes = Buffer.from("0000000000000000c000000000000046", "hex");
  bytes.writeUInt32LE(first);
  return bytes;
}
