import { ScanLine } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { subscribeSharedFile, takeSharedFile } from "#app/host/shareTarget";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import type { Product, RawMaterial } from "#core/db/records/product";
import { ReceptionSheet } from "../reception/phone/ReceptionSheet";
import type { ScannedReception } from "../reception/receptionLineRules";
import { InvoiceCameraDialog } from "./InvoiceCameraDialog";
import styles from "./InvoiceScanLauncher.module.css";
import { invoiceFileAccept } from "./reading/invoiceFileRules";
import { InvoiceReview } from "./review/InvoiceReview";
import type { ReviewedInvoice } from "./review/reviewRules";
import { ScanSteps } from "./ScanSteps";
import { useInvoiceScan } from "./useInvoiceScan";

interface InvoiceScanLauncherProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  isBakery: boolean;
  /** Resolves once the lists hold what was stored. */
  onRefresh: () => Promise<void>;
  /** `whenRegistered` runs once the goods are in. */
  onReceive: (reception: ScannedReception, whenRegistered: () => Promise<void>) => void;
  /** Somebody threw away what was read, whether it was handed over or not. */
  onDiscard: (scanId: string) => void;
}

/** The way from a photographed invoice to its lines. */
export function InvoiceScanLauncher(props: InvoiceScanLauncherProps) {
  const { products, rawMaterials, onReceive } = props;
  const { storeId, user } = useSession();
  const scan = useInvoiceScan(products, rawMaterials);
  const { draft, review } = scan;
  const [isSheetOpen, setIsSheetOpen] = useState(false);
  const [isReviewOpen, setIsReviewOpen] = useState(false);
  const [isCameraOpen, setIsCameraOpen] = useState(false);
  const fileInput = useRef<HTMLInputElement>(null);

  /** What was read stays as a draft. */
  function leave() {
    scan.close();
    setIsSheetOpen(false);
    setIsReviewOpen(false);
  }

  async function discard(draftId: string) {
    leave();
    props.onDiscard(draftId);
    await scan.discard(draftId);
  }

  function handleFile(file: Blob) {
    setIsCameraOpen(false);
    void (scan.phase === "DONE" ? scan.addPage(file) : scan.scanFile(file));
  }

  /** What another application shared is an invoice of its own. */
  const readSharedFile = useEffectEvent(() => {
    const file = takeSharedFile();
    if (!file) return;
    setIsReviewOpen(false);
    setIsCameraOpen(false);
    setIsSheetOpen(true);
    void scan.scanFile(file);
  });
  useEffect(() => {
    readSharedFile();
    return subscribeSharedFile(() => readSharedFile());
  }, []);

  function receive(invoice: ReviewedInvoice) {
    onReceive(invoice, async () => {
      const { learned, id } = invoice;
      leave();
      // Its receipt has its id, so it is over even where this fails.
      await scan.discard(id).catch((cause) => console.error("[factura]", cause));
      await serviceRegistry.invoiceScans.learnAliases({
        ...learned,
        tenantId: storeId,
        userId: user.id,
      });
    });
  }

  return (
    <>
      {draft && !isSheetOpen ? (
        <Notice
          action={
            <div className={styles.draftActions}>
              <ActionButton
                label="Descartar"
                variant="secondary"
                size="sm"
                onClick={() => void discard(draft.id)}
              />
              <ActionButton
                label="Continuar"
                size="sm"
                onClick={() => {
                  setIsSheetOpen(true);
                  void scan.resume();
                }}
              />
            </div>
          }
        >
          Tienes una factura a medias de {draft.scans[0]?.supplierName || "un proveedor"}
        </Notice>
      ) : (
        <ActionButton
          label="Escanear factura"
          icon={ScanLine}
          size="lg"
          variant="secondary"
          onClick={() => setIsSheetOpen(true)}
        />
      )}
      <ReceptionSheet isOpen={isSheetOpen} onClose={leave} title="Escanear factura">
        <ScanSteps
          scan={scan}
          onTakePhoto={() => setIsCameraOpen(true)}
          onChooseFile={() => fileInput.current?.click()}
          onFile={handleFile}
          onReview={() => {
            setIsSheetOpen(false);
            setIsReviewOpen(true);
          }}
          onLeave={leave}
          onDiscard={discard}
        />
      </ReceptionSheet>
      <input
        ref={fileInput}
        type="file"
        accept={invoiceFileAccept}
        aria-label="Archivo de la factura"
        hidden
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          target.value = ""; // the same file can be chosen again
          if (file) handleFile(file);
        }}
      />
      {isReviewOpen && review && (
        <InvoiceReview
          review={review}
          products={products}
          rawMaterials={rawMaterials}
          isBakery={props.isBakery}
          onRefresh={props.onRefresh}
          onReceive={receive}
          onEdit={(edits) => scan.saveEdits(review.draft.id, edits)}
          onLeave={leave}
          onDiscard={() => discard(review.draft.id)}
        />
      )}
      {isCameraOpen && (
        <InvoiceCameraDialog
          onCapture={handleFile}
          onClose={() => setIsCameraOpen(false)}
          hint={scan.phase === "DONE" ? "Fotografía la otra hoja de la misma factura" : undefined}
        />
      )}
    </>
  );
}
