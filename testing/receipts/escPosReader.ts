// A ticket printer that prints on text. It follows the printers' manuals and knows nothing of the code that writes for
// them; whatever a real one would choke on, it refuses.

const upperHalf437 =
  "ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00a0";
const upperHalf850 =
  "ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0";
/** By the number that printers give them. */
const characterTables: Record<number, string> = {
  0: upperHalf437,
  2: upperHalf850,
  19: upperHalf850.replace("ı", "€"),
};

export interface PrintedLine {
  /** As wide as the paper, in letters of this line's size. */
  readonly text: string;
  readonly bold: boolean;
  readonly width: number;
  readonly height: number;
}

export interface PrintedTicket {
  readonly lines: readonly PrintedLine[];
  /** What the printed codes say, in order. */
  readonly codes: readonly string[];
  /** What the machine did besides printing: "avanza 4", "corte total", "cajón 0 50 250". */
  readonly actions: readonly string[];
}

/** Prints the bytes on paper that holds `columns` letters to a line. */
export function readTicket(bytes: Iterable<number>, columns: number): PrintedTicket {
  const input = [...bytes];
  const lines: PrintedLine[] = [];
  const codes: string[] = [];
  const actions: string[] = [];
  let table = upperHalf437;
  let alignment = 0;
  let bold = false;
  let width = 1;
  let height = 1;
  let typed = "";
  let codeData = "";

  const next = (): number => {
    const value = input.shift();
    if (value === undefined) throw new Error("The bytes end in the middle of a command.");
    return value;
  };
  const oneOf = <T>(choices: Record<number, T>): T => {
    const value = next();
    const choice = choices[value];
    if (choice === undefined) throw new Error(`The printer doesn't know the choice ${value}.`);
    return choice;
  };

  const commands: Record<string, () => void> = {
    "ESC @": () => {
      [table, alignment, bold, width, height] = [upperHalf437, 0, false, 1, 1];
    },
    "ESC t": () => {
      table = oneOf(characterTables);
    },
    "ESC a": () => {
      if (typed) throw new Error("The alignment changes in the middle of a line.");
      alignment = oneOf({ 0: 0, 1: 0.5, 2: 1 });
    },
    "ESC E": () => {
      bold = oneOf({ 0: false, 1: true });
    },
    "GS !": () => {
      const size = next();
      [width, height] = [(size >> 4) + 1, (size & 15) + 1];
    },
    "ESC d": () => actions.push(`avanza ${next()}`),
    "GS V": () => {
      const kind = oneOf({ 65: "total", 66: "parcial" });
      next(); // how far the paper moves first
      actions.push(`corte ${kind}`);
    },
    "ESC p": () => actions.push(`cajón ${next()} ${next()} ${next()}`),
    "GS (": readCodeFunction,
  };

  function readCodeFunction() {
    if (next() !== 107) throw new Error("The printer draws only two-dimensional codes.");
    const [symbol, name = 0, ...parameters] = Array.from({ length: next() + 256 * next() }, next);
    if (symbol !== 49) throw new Error("The printer draws only QR codes.");
    if (name === 80) codeData = String.fromCharCode(...parameters.slice(1));
    if (name === 81) codes.push(codeData);
  }

  function endLine() {
    const room = Math.floor(columns / width) - typed.length;
    if (room < 0) throw new Error(`The line is wider than the paper: ${typed}`);
    const text = typed && " ".repeat(Math.floor(room * alignment)) + typed;
    lines.push({ text, bold, width, height });
    typed = "";
  }

  while (input.length > 0) {
    const code = next();
    if (code === 10) endLine();
    else if (code === 27 || code === 29) {
      const name = `${code === 27 ? "ESC" : "GS"} ${String.fromCharCode(next())}`;
      const command = commands[name];
      if (!command) throw new Error(`The printer doesn't know the command ${name}.`);
      command();
    } else if (code < 32 || code === 127) {
      throw new Error(`The control character ${code} reached the printer.`);
    } else typed += code < 127 ? String.fromCharCode(code) : table[code - 128];
  }
  if (typed) throw new Error(`The printer still waits for the end of the line: ${typed}`);
  return { lines, codes, actions };
}

/** What a person reads on the paper. */
export const textOnPaper = ({ lines }: PrintedTicket): string =>
  lines.map(({ text }) => text).join("\n");
