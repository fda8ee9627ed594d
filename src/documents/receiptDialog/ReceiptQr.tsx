import { QrCode } from "lucide-react";
import { QrDrawing } from "../receipt/QrDrawing";
import styles from "./Receipt.module.css";

export const ReceiptQr = ({ data }: { data: string | undefined }) => (
  <div className={styles.qr}>
    {data ? <QrDrawing text={data} label="Código QR" /> : <QrCode size={40} />}
  </div>
);
