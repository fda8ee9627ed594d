/** A service with a language model that speaks the common form of POST /chat/completions. */
export interface ModelAddress {
  readonly url: string;
  readonly name: string;
  /** Missing where the service wants none. */
  readonly key: string | undefined;
}

export interface ModelMessage {
  readonly role: "system" | "user" | "assistant";
  readonly content: string;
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

  /** The JSON that the model answered with; nothing when it didn't. `caller` ends it when nobody waits any more. */
  async askForJson(messages: readonly ModelMessage[], caller: AbortSignal): Promise<unknown> {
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
      return parseFenced(answer?.choices?.[0]?.message?.content);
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
function parseFenced(content: unknown): unknown {
  if (typeof content !== "string") return undefined;
  const fenced = /```(?:json)?\s*(.*?)```/is.exec(content);
  return JSON.parse(fenced?.[1] ?? content);
}
