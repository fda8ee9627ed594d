import { createCipheriv, createDecipheriv, createHash, randomBytes } from "node:crypto";

const algorithm = "aes-256-gcm";

/** Private keys and passwords, as they lie in the database: whoever has only a copy of that can't read them. */
export class SealedTexts {
  private readonly key: Buffer;

  constructor(secret: string) {
    this.key = createHash("sha256").update(secret).digest();
  }

  seal(text: string): string {
    const start = randomBytes(12);
    const cipher = createCipheriv(algorithm, this.key, start);
    const sealed = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
    return Buffer.concat([start, cipher.getAuthTag(), sealed]).toString("base64");
  }

  /** Null once the secret is another one: then it has to be entered again. */
  open(sealed: string | null): string | null {
    if (!sealed) return null;
    const bytes = Buffer.from(sealed, "base64");
    try {
      const decipher = createDecipheriv(algorithm, this.key, bytes.subarray(0, 12));
      decipher.setAuthTag(bytes.subarray(12, 28));
      return decipher.update(bytes.subarray(28), undefined, "utf8") + decipher.final("utf8");
    } catch {
      return null;
    }
  }
}
