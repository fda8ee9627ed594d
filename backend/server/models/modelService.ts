/** A service with a language model that speaks the common form of POST /chat/completions. */
export interface ModelAddress {
  readonly url: string;
  readonly name: string;
  /** Missing where the service wants none. */
  readonly key: string | undefined;
  /** What all shops together may ask in a day. */
  readonly callsADay: number;
}

export interface ModelMessage {
  readonly role: "system" | "user" | "assistant";
  /** Words, or pictures. */
  readonly content: string | readonly PictureContent[];
}

interface PictureContent {
  readonly type: "image_url";
  /** A data URL. */
  readonly image_url: { readonly url: string };
}

const patienceMs = 60_000;
const longestAnswer = 1024 * 1024;

interface Bounds {
  readonly patience?: number;
  /** In bytes, with all that comes around the words. */
  readonly longest?: number;
}

/** Asks the model that the operator has chosen. What is asked and answered is logged nowhere. */
export class ModelService {
  constructor(
    private readonly address: ModelAddress | undefined,
    private readonly patience = patienceMs,
  ) {}

  /** The JSON that the model answered with; nothing when it didn't. */
  async askForJson(messages: readonly ModelMessage[], caller: AbortSignal): Promise<unknown> {
    const words = await this.ask(messages, caller);
    try {
      return words && JSON.parse(fencedPart(words));
    } catch {
      return undefined;
    }
  }

  /** The model's words; nothing when it has none. `caller` ends it when nobody waits any more. */
  async ask(
    messages: readonly ModelMessage[],
    caller: AbortSignal,
    { patience = this.patience, longest = longestAnswer }: Bounds = {},
  ): Promise<string | undefined> {
    if (!this.address) return undefined;
    const { url, name, key } = this.address;
    try {
      const response = await fetch(`${url}/chat/completions`, {
        method: "POST",
        headers: {
          "Content-Type": "application/json",
          ...(key && { Authorization: `Bearer ${key}` }),
        },
        body: JSON.stringify({ model: name, messages }),
        redirect: "error", // the key is for this address alone
        signal: AbortSignal.any([caller, AbortSignal.timeout(patience)]),
      });
      const answer = response.ok ? JSON.parse(await readText(response, longest)) : undefined;
      const words: unknown = answer?.choices?.[0]?.message?.content;
      return typeof words === "string" ? words : undefined;
    } catch {
      return undefined;
    }
  }
}

async function readText({ body }: Response, longest: number): Promise<string> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of body ?? []) {
    length += piece.length;
    if (length > longest) throw new Error("The model's answer is too long."); // ends the connection, too
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString("utf8");
}

/** Models like to put JSON between fences, with a word before and after. */
const fencedPart = (words: string): string => /```(?:json)?\s*(.*?)```/is.exec(words)?.[1] ?? words;
