import { Lock } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { TabBar } from "#app/widgets/TabBar";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { loadReceiptsForExport, receptionExportDefinition } from "../invoices/receptionExport";
import { ReceiptDetailDialog } from "./ReceiptDetailDialog";
import { ReceiptHistoryList } from "./ReceiptHistoryList";
import { ReceptionCard, type ReceptionCardProps } from "./ReceptionCard";
import styles from "./ReceptionScreen.module.css";
import {
  filterReceiptsByPeriod,
  type ReceiptPeriod,
  receiptsTotal,
  receptionPeriods,
} from "./receiptPeriodRules";
import { useReception } from "./useReception";

interface ReceptionScreenProps extends Omit<ReceptionCardProps, "reception" | "receipts"> {
  /** Whether a document has been begun and isn't registered yet. */
  onBegunChange: (isBegun: boolean) => void;
  onBackToApps: () => void;
}

/** The truck is at the door: what it brings goes into stock, document by document. */
export function ReceptionScreen(props: ReceptionScreenProps) {
  const { products, rawMaterials, onRefresh, onBackToApps, onBegunChange } = props;
  const { storeId, isReadOnly } = useSession();
  const reception = useReception({ products, rawMaterials, onPurchaseRegistered: onRefresh });
  const { isBakery, isBegun, viewingReceipt, setViewingReceipt } = reception;
  const tellBegun = useEffectEvent(onBegunChange);
  useEffect(() => tellBegun(isBegun), [isBegun]);
  const [period, setPeriod] = useState<ReceiptPeriod>("ALL");
  const receipts = useLiveQuery(
    () => serviceRegistry.inventory.getPurchaseReceipts(storeId),
    [storeId],
  );
  const today = limaDate(Date.now());
  const shownReceipts = useMemo(
    () => filterReceiptsByPeriod(receipts ?? [], period, today),
    [receipts, period, today],
  );
  const invested = useMemo(() => receiptsTotal(shownReceipts), [shownReceipts]);

  return (
    <PageContainer>
      <PageHeader
        title="Recepción de mercadería"
        onBack={onBackToApps}
        badge={
          isReadOnly && (
            <>
              <Lock size={14} />
              Solo lectura
            </>
          )
        }
        actions={
          <>
            <p className={styles.invested}>
              {isBakery ? "Inversión en insumos" : "Inversión en mercadería"}
              <strong>{receipts ? moneyText(invested) : "—"}</strong>
            </p>
            <TabBar tabs={receptionPeriods} activeTab={period} onTabChange={setPeriod} />
            <ExportExcelButton
              definition={receptionExportDefinition}
              load={(_scope, range) =>
                loadReceiptsForExport(serviceRegistry.inventory, storeId, range)
              }
            />
          </>
        }
      />
      <div className={classNames(styles.workspace, isReadOnly && styles.readOnly)}>
        {!isReadOnly && (
          <ReceptionCard {...props} receipts={receipts ?? []} reception={reception} />
        )}
        {receipts && (
          <ReceiptHistoryList
            receipts={shownReceipts}
            listKey={period}
            onOpen={setViewingReceipt}
          />
        )}
      </div>
      {viewingReceipt && (
        <ReceiptDetailDialog receipt={viewingReceipt} onClose={() => setViewingReceipt(null)} />
      )}
    </PageContainer>
  );
}
