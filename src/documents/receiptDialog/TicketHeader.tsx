import type { Tenant } from "#core/db/records/tenant";
import { type Issuer, issuerHeader, isTaxIdLine } from "../receipt/issuerHeaderRules";
import styles from "./Receipt.module.css";
import { TicketLogo } from "./TicketLogo";

interface TicketHeaderProps {
  issuer: (Issuer & Pick<Tenant, "logoUrl">) | null;
}

/** The business at the top of its tickets. */
export function TicketHeader({ issuer }: TicketHeaderProps) {
  const { title, subtitles, details } = issuerHeader(issuer);
  return (
    <header className={styles.centered}>
      {issuer?.logoUrl && <TicketLogo src={issuer.logoUrl} />}
      <h3 className={styles.headline}>{title}</h3>
      {subtitles.map((subtitle) => (
        <p key={subtitle}>{subtitle}</p>
      ))}
      {details.map((detail, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same, and none ever moves
        <p key={place} className={isTaxIdLine(detail) ? styles.headline : styles.small}>
          {detail}
        </p>
      ))}
    </header>
  );
}
