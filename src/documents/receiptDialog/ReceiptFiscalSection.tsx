import { classNames } from "#app/widgets/classNames";
import type { Sale } from "#core/db/records/sale";
import { fiscalStateOf, isFiscalReceipt, pendingExplanation } from "../receipt/fiscalStateRules";
import { receiptNotices } from "../receipt/receiptModel";
import { taxAuthorityHost } from "../receiptSettings";
import styles from "./Receipt.module.css";
import { ReceiptQr } from "./ReceiptQr";

/** What the document is worth, and the code by which anybody can check it. */
export function ReceiptFiscalSection({ sale }: { sale: Sale }) {
  const state = fiscalStateOf(sale);
  const isNote = sale.documentType === "NOTA_VENTA";
  const isFiscal = isFiscalReceipt(sale);
  const [verdict] = receiptNotices(state, isNote);
  return (
    <div className={classNames(styles.section, styles.centered)}>
      {isFiscal && <ReceiptQr data={sale.sunatQrData} />}
      {isFiscal && sale.sunatHash && <p className={styles.small}>Código Hash: {sale.sunatHash}</p>}
      {(!isFiscal || state !== "SIGNED") && <p className={styles.box}>{verdict}</p>}
      {!isNote && state === "PENDING" && <p className={styles.small}>{pendingExplanation}</p>}
      {isFiscal && state !== "TEST" && (
        <p className={styles.small}>
          Representación impresa del Comprobante de Pago Electrónico.
          <br />
          Consulte su comprobante en:
          <br />
          <strong>{taxAuthorityHost}</strong>
        </p>
      )}
    </div>
  );
}
