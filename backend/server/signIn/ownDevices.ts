import type { Origin } from "../addresses";
import type { Database } from "../database/database";
import type { Servers } from "../servers";
import type { Standing } from "./attemptLimits";

const provedForMs = 60 * 60_000;
const maxProofs = 10_000;

/** Tells the devices of an account's owner from those of strangers. */
export class OwnDevices {
  /** Where the right password was typed, and when, by e-mail and device. */
  private readonly proofs = new Map<string, number>();
  private readonly noteProof: (proof: string) => void;
  /** The password is another one now. */
  readonly forgetPasswords: (email: string) => void;

  constructor(
    private readonly database: Database,
    servers: Servers,
  ) {
    this.noteProof = servers.atAll("right password", (proof) => {
      this.proofs.delete(proof);
      this.proofs.set(proof, Date.now());
      const [oldest] = this.proofs.keys();
      if (this.proofs.size > maxProofs && oldest !== undefined) this.proofs.delete(oldest);
    });
    this.forgetPasswords = servers.atAll("new password", (email) => {
      for (const proof of this.proofs.keys()) {
        if (proof.startsWith(`${email} `)) this.proofs.delete(proof);
      }
    });
  }

  async standingOf(email: string, origin: Origin): Promise<Standing> {
    const { device } = origin;
    if (!device) return "stranger";
    const [answer] = await this.database.query<{ isOwn: boolean }>(
      `select exists (
        select from private.trusted_devices t join auth.users u on u.id = t.account_id
        where u.email = $1 and t.device_digest = decode($2, 'hex') and t.trusted_until > now()
      ) or exists (
        select from public.terminals d join public.tenant_members m
          on m.tenant_id = private.business_root(d.tenant_id)
        where d.secret_digest = decode($2, 'hex') and d.status = 'APPROVED' and m.email = $1
      ) as "isOwn"`,
      [email, device],
    );
    if (answer?.isOwn) return "own";
    return this.hasProved(email, origin) ? "proved" : "stranger";
  }

  noteRightPassword(email: string, { device }: Origin): void {
    if (device) this.noteProof(`${email} ${device}`);
  }

  hasProved(email: string, { device }: Origin): boolean {
    return (this.proofs.get(`${email} ${device}`) ?? 0) > Date.now() - provedForMs;
  }
}
