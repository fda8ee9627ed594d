/** A service with a language model that speaks the common form of POST /chat/completions. */
export interface ModelAddress {
  readonly url: string;
  readonly name: string;
  /** Missing where the service wants none. */
  readonly key: string | undefined;
}

export interface ModelMessage {
  readonly role: "system" | "user" | "assistant";
  readonly content: string | readonly ModelPicture[];
}

/** Its address may be a data URL. */
interface ModelPicture {
  readonly type: "image_url";
  readonly image_url: { readonly url: string };
}

const patienceMs = 60_000;
const longestAnswer = 1024 * 1024;

/** Asks the model that the operator has chosen. What is asked and answered is logged nowhere. */
export class ModelService {
  constructor(
    private readonly address: ModelAddress | undefined,
    private readonly patience = patienceMs,
  ) {}

  get isSetUp(): boolean {
    return this.address !== undefined;
  }

  /** The JSON that the model answered with; nothing when it didn't. */
  async askForJson(messages: readonly ModelMessage[], caller: AbortSignal): Promise<unknown> {
    try {
      return parseFenced(await this.ask(messages, caller));
    } catch {
      return undefined;
    }
  }

  /** The model's words; nothing when it has none. `caller` ends it when nobody waits any more. */
  async ask(messages: readonly ModelMessage[], caller: AbortSignal): Promise<string | undefined> {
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
        signal: AbortSignal.any([caller, AbortSignal.timeout(this.patience)]),
      });
      const answer = response.ok ? JSON.parse(await readText(response)) : undefined;
      const words: unknown = answer?.choices?.[0]?.message?.content;
      return typeof words === "string" ? words : undefined;
    } catch {
      return undefined;
    }
  }
}

async function readText({ body }: Response): Promise<string> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of body ?? []) {
    length += piece.length;
    if (length > longestAnswer) throw new Error("The model's answer is too long."); // ends the connection, too
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString("utf8");
}

/** Models like to put JSON between fences, with a word before and after. */
function parseFenced(content = ""): unknown {
  const fenced = /```(?:json)?\s*(.*?)```/is.exec(content);
  return JSON.parse(fenced?.[1] ?? content);
}
