import type { ReactNode } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { formatDateTime } from "#core/calendar";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import { customerDocument, customerName } from "../saleTextRules";
import { creditNoteText, sunatStatusLabel } from "../sunatStatus/sunatStatusRules";
import styles from "./SaleSummaryCards.module.css";

/** Who bought, who charged, and what SUNAT says of the document. */
export function SaleSummaryCards({ sale }: { sale: Sale }) {
  const { store } = useSession();
  const status = sunatStatusLabel(sale, Date.now());
  const isCancelled = sale.status === "CANCELLED";
  const cancellation = useLiveQuery(
    async () =>
      isCancelled ? serviceRegistry.saleCorrections.findCancellation(sale.id) : undefined,
    [sale.id, isCancelled],
  );
  const creditNote = creditNoteText(cancellation);
  return (
    <div className={styles.cards}>
      <Card caption="Cliente / Receptor" title={customerName(sale)}>
        <p>{customerDocument(sale, "Sin documento fiscal")}</p>
      </Card>
      <Card caption="Operación de Caja" title={`Cajero: ${sale.cashierName || "Cajero 01"}`}>
        <p>Sucursal: {workplaceDisplayName(store, "Tienda Principal")}</p>
        <p>Estado: {isCancelled ? "Operación Anulada" : "Cobrado & Despachado"}</p>
        {cancellation && <CancellationFacts cancellation={cancellation} />}
      </Card>
      <Card
        caption="Certificación Tributaria SUNAT"
        title={status?.label ?? "Sin comprobante electrónico"}
      >
        <p className={styles.hash}>Hash: {sale.sunatHash || "Generado localmente"}</p>
        {status && <p>{status.detail}</p>}
        {creditNote && <p>Nota de crédito: {creditNote}</p>}
      </Card>
    </div>
  );
}

function CancellationFacts({ cancellation }: { cancellation: SaleCancellation }) {
  const { cashierName, authorizedByName: authorizer, cancelledAt, reason } = cancellation;
  return (
    <>
      <p>
        Anuló: {cashierName}, {formatDateTime(cancelledAt)}
      </p>
      {authorizer && authorizer !== cashierName && <p>Autorizó: {authorizer}</p>}
      <p>Motivo: {reason}</p>
    </>
  );
}

const Card = (props: { caption: string; title: string; children: ReactNode }) => (
  <section aria-label={props.caption} className={styles.card}>
    <p className={styles.caption}>{props.caption}</p>
    <p className={styles.title}>{props.title}</p>
    {props.children}
  </section>
);
