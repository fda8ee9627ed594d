import { daysBetween, limaDate } from "#core/calendar";
import type { Tenant } from "#core/db/records/tenant";

const warningDays = 30;

export interface CertificateEnd {
  readonly text: string;
  /** Since then every boleta and factura waits. */
  readonly isOver: boolean;
}

/** What administrators should know of the certificate that signs the store's documents. */
export function certificateEnd(
  store: Pick<Tenant, "sunatCertificateExpiresAt"> | null,
  now: number,
): CertificateEnd | null {
  const end = store?.sunatCertificateExpiresAt;
  if (!end) return null;
  if (Date.parse(end) <= now) return { text: "El certificado digital venció", isOver: true };
  const days = daysBetween(limaDate(now), limaDate(end));
  if (days > warningDays) return null;
  const when = ["hoy", "mañana"][days] ?? `en ${days} días`;
  return { text: `El certificado digital vence ${when}`, isOver: false };
}
