const mark = "\nzelto-servidor=";

/** What the server that hands the program out writes behind its last byte, so that nobody types an address. */
export const serverMark = (origin: string): string => `${mark}${origin}\n`;

/** The server that a program's last bytes name. */
export function readServerMark(end: string): string | undefined {
  const at = end.lastIndexOf(mark);
  return at < 0 ? undefined : end.slice(at + mark.length).trim();
}
