import { Camera } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { subscribeSharedFile, takeSharedFile } from "#app/host/shareTarget";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import type { Product, RawMaterial } from "#core/db/records/product";
import { ReceptionSheet } from "../reception/phone/ReceptionSheet";
import type { ScannedReception } from "../reception/receptionLineRules";
import { InvoiceCameraDialog } from "./camera/InvoiceCameraDialog";
import styles from "./InvoiceScan.module.css";
import { InvoiceScanSteps } from "./InvoiceScanSteps";
import { InvoiceReviewDialog } from "./review/InvoiceReviewDialog";
import type { ReviewedInvoice } from "./review/reviewRules";
import { useInvoiceScan } from "./useInvoiceScan";

interface InvoiceScanLauncherProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  onRefresh: () => Promise<void>;
  /** Shows the lines before they come in. `whenRegistered` runs once they are in stock. */
  onReceive: (scanned: ScannedReception, whenRegistered: () => Promise<void>) => void;
}

type Open = "NOTHING" | "SHEET" | "REVIEW";

const invoiceFileAccept = "image/jpeg,image/png,image/webp,application/pdf";

/** From the paper to the reviewed lines: photo, reading, review. An invoice that was begun can be gone on with. */
export function InvoiceScanLauncher(props: InvoiceScanLauncherProps) {
  const { products, rawMaterials, onRefresh, onReceive } = props;
  const { storeId, user } = useSession();
  const flow = useInvoiceScan(products, rawMaterials);
  const { draft, review, phase } = flow;
  const [open, setOpen] = useState<Open>("NOTHING");
  const [isCameraOpen, setIsCameraOpen] = useState(false);
  const fileInput = useRef<HTMLInputElement>(null);

  /** Another page of the invoice that is shown, else a new one. */
  function handleFile(file: Blob) {
    setIsCameraOpen(false);
    void (phase === "DONE" ? flow.addPage(file) : flow.scanFile(file));
  }

  const takeShared = useEffectEvent(() => {
    const file = takeSharedFile();
    if (!file) return;
    setOpen("SHEET");
    void flow.scanFile(file);
  });
  useEffect(() => {
    const take = () => takeShared();
    take();
    return subscribeSharedFile(take);
  }, []);

  function leave() {
    flow.close();
    setOpen("NOTHING");
  }

  function discard(draftId: string) {
    void flow.discard(draftId);
    setOpen("NOTHING");
  }

  async function finish({ id, learned }: ReviewedInvoice) {
    await flow.discard(id);
    setOpen("NOTHING");
    await serviceRegistry.invoiceScans.learnAliases({
      ...learned,
      tenantId: storeId,
      userId: user.id,
    });
  }

  return (
    <>
      {draft && open === "NOTHING" ? (
        <Notice
          action={
            <span className={styles.actions}>
              <ActionButton
                label="Continuar"
                onClick={() => {
                  setOpen("SHEET");
                  void flow.resume();
                }}
              />
              <ActionButton
                label="Descartar"
                variant="secondary"
                onClick={() => discard(draft.id)}
              />
            </span>
          }
        >
          Tienes una factura a medias de {draft.scans[0]?.supplierName || "un proveedor"}
        </Notice>
      ) : (
        <ActionButton
          label="Escanear factura"
          icon={Camera}
          size="lg"
          onClick={() => setOpen("SHEET")}
        />
      )}
      <ReceptionSheet isOpen={open === "SHEET"} title="Escanear factura" onClose={leave}>
        <InvoiceScanSteps
          flow={flow}
          onTakePhoto={() => setIsCameraOpen(true)}
          onChooseFile={() => fileInput.current?.click()}
          onDropFile={handleFile}
          onReview={() => setOpen("REVIEW")}
          onLeave={leave}
          onDiscard={discard}
        />
      </ReceptionSheet>
      <input
        ref={fileInput}
        type="file"
        hidden
        aria-label="Foto o archivo de la factura"
        accept={invoiceFileAccept}
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          target.value = ""; // the same file can be chosen again
          if (file) handleFile(file);
        }}
      />
      {open === "REVIEW" && review && (
        <InvoiceReviewDialog
          review={review}
          products={products}
          rawMaterials={rawMaterials}
          onRefresh={onRefresh}
          onReceive={(invoice) => onReceive(invoice, () => finish(invoice))}
          onSaveEdits={(edits) => flow.saveEdits(review.draft.id, edits)}
          onExit={leave}
          onDiscard={() => discard(review.draft.id)}
        />
      )}
      {isCameraOpen && (
        <InvoiceCameraDialog
          hint={phase === "DONE" ? "Fotografía la otra hoja de la misma factura" : undefined}
          onCapture={handleFile}
          onClose={() => setIsCameraOpen(false)}
        />
      )}
    </>
  );
}
