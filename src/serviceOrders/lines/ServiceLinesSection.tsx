import { Percent, Plus } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { SummaryLine } from "#cash/SummaryLine";
import { centsToSoles, subtractCents } from "#core/db/money/cents";
import type { Product } from "#core/db/records/product";
import { remainingForDepositCents } from "../charge/serviceDepositRules";
import type { ServiceCash } from "../detail/ServiceOrderDetail";
import { usePersonNames } from "../detail/usePersonNames";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { isNotCancelledOrAbandoned } from "../orders/serviceStatusRules";
import { type LineDialog, LineDialogs } from "./LineDialogs";
import { voidAuthorizer } from "./lineTextRules";
import { ServiceLineRow } from "./ServiceLineRow";
import styles from "./ServiceLinesSection.module.css";
import { discountableLines, serviceOrderTotals, visibleServiceLines } from "./serviceLineRules";
import { useLineChanges } from "./useLineChanges";

interface ServiceLinesSectionProps {
  detail: ServiceOrderDetailData;
  products: readonly Product[];
  cash: ServiceCash;
  /** The order is open, and this person works here. */
  canWrite: boolean;
}

/** What a repair costs, line by line: its budget and its bill. */
export function ServiceLinesSection(props: ServiceLinesSectionProps) {
  const { detail, products, cash, canWrite } = props;
  const { order, lines, unappliedCents, owedCents } = detail;
  const { isReadOnly } = useSession();
  const [dialog, setDialog] = useState<LineDialog | null>(null);
  const changes = useLineChanges(order.id, cash.currentShift);
  // A part can be paid after the device has left.
  const canPayParts = !isReadOnly && isNotCancelledOrAbandoned(order.status);
  const totals = serviceOrderTotals(lines);
  const nameOf = usePersonNames(detail);

  function open(next: LineDialog) {
    changes.later.clearError();
    setDialog(next);
  }

  return (
    <SectionCard
      title="Presupuesto y trabajo"
      actions={
        canWrite && (
          <>
            {discountableLines(lines).length > 0 && (
              <ActionButton
                label="Descuento"
                icon={Percent}
                variant="secondary"
                size="sm"
                onClick={() => open({ kind: "DISCOUNT" })}
              />
            )}
            <ActionButton
              label="Agregar línea"
              icon={Plus}
              variant="secondary"
              size="sm"
              onClick={() => open({ kind: "ADD" })}
            />
          </>
        )
      }
    >
      {changes.later.error && <Notice variant="danger">{changes.later.error}</Notice>}
      {lines.length === 0 && <p>Todavía no hay líneas en esta orden.</p>}
      {lines.length > 0 && (
        <>
          <ul aria-label="Líneas" className={styles.lines}>
            {visibleServiceLines(lines).map((line) => (
              <ServiceLineRow
                key={line.id}
                line={line}
                status={order.status}
                canWrite={canWrite}
                nameOf={nameOf}
                authorizedBy={voidAuthorizer(line, detail.events)}
                onEdit={() => open({ kind: "EDIT", line })}
                onVoid={() => open({ kind: "VOID", line })}
                onPayPart={canPayParts ? () => open({ kind: "PAY_PART", line }) : undefined}
              />
            ))}
          </ul>
          <dl className={styles.totals}>
            {totals.discount > 0 && (
              <SummaryLine label="Descuento" amount={centsToSoles(totals.discount)} kind="minus" />
            )}
            <SummaryLine
              label="Cobrado"
              amount={centsToSoles(subtractCents(totals.billed, owedCents))}
            />
            {owedCents > 0 && <SummaryLine label="Fiado" amount={centsToSoles(owedCents)} />}
            {unappliedCents > 0 && (
              <SummaryLine label="A cuenta" amount={centsToSoles(unappliedCents)} />
            )}
            <SummaryLine
              label="Falta cobrar"
              amount={centsToSoles(remainingForDepositCents(lines, unappliedCents))}
            />
            <SummaryLine label="Total" amount={centsToSoles(totals.total)} kind="total" />
          </dl>
        </>
      )}
      {dialog && (canWrite || (dialog.kind === "PAY_PART" && canPayParts)) && (
        <LineDialogs
          dialog={dialog}
          detail={detail}
          products={products}
          currentShift={cash.currentShift}
          changes={changes}
          onOpen={open}
          onClose={() => setDialog(null)}
        />
      )}
    </SectionCard>
  );
}
