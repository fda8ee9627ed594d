import { QrCode } from "lucide-react";
import { useMemo } from "react";
import { classNames } from "#app/widgets/classNames";
import type { Sale } from "#core/db/records/sale";
import { fiscalStateOf, isFiscalReceipt, pendingExplanation } from "../receipt/fiscalStateRules";
import { qrMatrix, qrPath } from "../receipt/qrMatrix";
import { receiptNotices } from "../receipt/receiptModel";
import { taxAuthorityHost } from "../receiptSettings";
import styles from "./Receipt.module.css";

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

function ReceiptQr({ data }: { data: string | undefined }) {
  const code = useMemo(() => (data ? drawQr(data) : null), [data]);
  return (
    <div className={styles.qr}>
      {code ? (
        <svg viewBox={`-1 -1 ${code.size + 2} ${code.size + 2}`} role="img" aria-label="Código QR">
          <path d={code.path} />
        </svg>
      ) : (
        <QrCode size={40} />
      )}
    </div>
  );
}

function drawQr(data: string) {
  try {
    const matrix = qrMatrix(data);
    return { size: matrix.length, path: qrPath(matrix) };
  } catch (cause) {
    console.error("Error generating QR code:", cause);
    return null;
  }
}
