import { QrCode } from "lucide-react";
import { useMemo } from "react";
import { qrMatrix, qrPath } from "../receipt/qrMatrix";
import styles from "./Receipt.module.css";

export function ReceiptQr({ data }: { data: string | undefined }) {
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
