import { createHmac, timingSafeEqual } from "node:crypto";
import type { TokenClaims } from "../tables/caller";

/** Signs what only this server may say, with the secret of its data folder. */
export class Signer {
  constructor(
    private readonly secret: string,
    readonly now: () => number,
  ) {}

  /** A JSON Web Token (HS256), as a hosted instance gives out. */
  signToken(claims: TokenClaims & Record<string, unknown>): string {
    const body = `${encode({ alg: "HS256", typ: "JWT" })}.${encode(claims)}`;
    return `${body}.${this.sign(body)}`;
  }

  /** The claims of a token that this server signed and that is still valid, else null. */
  readToken(token: string): TokenClaims | null {
    const end = token.lastIndexOf(".");
    if (!this.isSignature(token.slice(0, end), token.slice(end + 1))) return null;
    const payload = token.slice(token.indexOf(".") + 1, end);
    const claims = JSON.parse(Buffer.from(payload, "base64url").toString()) as TokenClaims;
    return claims.exp * 1000 > this.now() ? claims : null;
  }

  sign(text: string): string {
    return createHmac("sha256", this.secret).update(text).digest("base64url");
  }

  isSignature(text: string, signature: string): boolean {
    const expected = Buffer.from(this.sign(text));
    const given = Buffer.from(signature);
    return given.length === expected.length && timingSafeEqual(given, expected);
  }
}

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString("base64url");
