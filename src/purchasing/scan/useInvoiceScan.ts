import { useEffect, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { InvoiceScanDraft, ReviewEdits } from "#core/db/records/invoiceScan";
import type { Product, RawMaterial } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";
import { buildScanReview } from "./buildScanReview";
import { readQrFromImage } from "./checks/readQrFromImage";
import { isCreditNote } from "./checks/sunatQrRules";
import { prepareInvoiceFile } from "./reading/prepareInvoiceFile";
import { requestInvoiceScan } from "./reading/requestInvoiceScan";
import type { ScanFailureCode } from "./reading/scanFailureRules";
import { buildScanDraft, maxScanPages } from "./scanDraftRules";
import type { ScanReview } from "./scanReviewRules";

export type ScanPhase = "IDLE" | "UPLOADING" | "READING" | "MATCHING" | "DONE" | "ERROR";

export interface ScanError {
  /** FILE: it can't be sent. NOT_KEPT: it was read, and then something failed here. */
  readonly code: ScanFailureCode | "FILE" | "CREDIT_NOTE" | "NOT_KEPT";
  readonly message: string;
}

const creditNoteText = "Es una nota de crédito: no trae mercadería. Entrégasela a tu contador.";

const { invoiceScans } = serviceRegistry;

/** An invoice on its way from the paper to its review, page after page. */
export function useInvoiceScan(products: readonly Product[], rawMaterials: readonly RawMaterial[]) {
  const { storeId, store, user } = useSession();
  const [phase, setPhase] = useState<ScanPhase>("IDLE");
  const [error, setError] = useState<ScanError | null>(null);
  const [review, setReview] = useState<ScanReview | null>(null);
  /** What is under way. Whoever is no longer it keeps still: his answer came too late. */
  const running = useRef(new AbortController());
  const lastAttempt = useRef<(() => Promise<void>) | null>(null);

  useEffect(() => {
    invoiceScans.clearFinishedDrafts().catch((cause) => console.error("[factura]", cause));
    return () => running.current.abort();
  }, []);
  /** Also when another window goes on with it, or ends it. */
  const draft = useLiveQuery(() => invoiceScans.findDraft(storeId, user.id), [storeId, user.id]);

  function start(attempt: () => Promise<void>, firstPhase: ScanPhase): AbortSignal {
    running.current.abort();
    running.current = new AbortController();
    lastAttempt.current = attempt;
    setError(null);
    setPhase(firstPhase);
    return running.current.signal;
  }

  function stop(shownReview: ScanReview | null) {
    running.current.abort();
    lastAttempt.current = null;
    setError(null);
    setReview(shownReview);
    setPhase(shownReview ? "DONE" : "IDLE");
  }

  function fail(code: ScanError["code"], message: string) {
    setError({ code, message });
    setPhase("ERROR");
  }

  /** The page joins `base`, or begins a new invoice. */
  async function readPage(file: Blob, base: InvoiceScanDraft | null): Promise<void> {
    const signal = start(() => readPage(file, base), "UPLOADING");
    const prepared = await prepareInvoiceFile(file);
    if (signal.aborted) return;
    if (!prepared.ok) return fail("FILE", prepared.error);
    const qr = prepared.value.mimeType === "image/jpeg" ? await readQrFromImage(file) : null;
    if (signal.aborted) return;

    setPhase("READING");
    const answer = await requestInvoiceScan(prepared.value, storeId, signal);
    if (signal.aborted) return;
    if (!answer.ok) return fail(answer.code, answer.error);
    if (isCreditNote(answer.value, qr)) return fail("CREDIT_NOTE", creditNoteText);

    const begun = base ?? { id: generateUuid(), tenantId: storeId, userId: user.id };
    const read = buildScanDraft(begun, { scan: answer.value, qr }, new Date());
    await showReview(signal, async () => {
      const built = await compare(read);
      if (!signal.aborted) await invoiceScans.putDraft(read);
      return built;
    });
  }

  async function resume(): Promise<void> {
    const signal = start(resume, "MATCHING");
    await showReview(signal, async () => {
      await invoiceScans.clearFinishedDrafts();
      const held = await invoiceScans.findDraft(storeId, user.id);
      return held && compare(held);
    });
  }

  const compare = async (held: InvoiceScanDraft) => {
    const aliases = await invoiceScans.getAliases(storeId);
    return buildScanReview(held, { products, rawMaterials }, aliases, store?.taxId);
  };

  async function showReview(signal: AbortSignal, build: () => Promise<ScanReview | null>) {
    setPhase("MATCHING");
    try {
      const built = await build();
      if (!signal.aborted) stop(built);
    } catch (cause) {
      console.error("[factura]", cause);
      if (!signal.aborted) fail("NOT_KEPT", "No se pudo guardar la lectura. Intenta de nuevo.");
    }
  }

  const pages = review?.draft.scans.length ?? 0;
  const canAddPage = phase === "DONE" && pages < maxScanPages;
  return {
    phase,
    error,
    review,
    draft: draft ?? null,
    pages,
    canAddPage,
    scanFile: (file: Blob) => readPage(file, null),
    async addPage(file: Blob): Promise<void> {
      if (canAddPage && review) await readPage(file, review.draft);
    },
    retry: async () => lastAttempt.current?.(),
    /** Back to the pages that were read before. */
    cancel: () => stop(review),
    resume,
    close: () => stop(null),
    async discard(draftId: string): Promise<void> {
      stop(null);
      await invoiceScans.deleteDraft(draftId);
    },
    saveEdits: (draftId: string, edits: ReviewEdits) => invoiceScans.saveDraftEdits(draftId, edits),
  };
}

export type InvoiceScanFlow = ReturnType<typeof useInvoiceScan>;
