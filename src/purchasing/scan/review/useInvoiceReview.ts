import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useAction } from "#app/widgets/useAction";
import type { ChosenItem, ReviewEdits, SavedReviewLine } from "#core/db/records/invoiceScan";
import type { Product, RawMaterial } from "#core/db/records/product";
import { type CatalogItem, catalogItemKey, toCatalogItems } from "../matching/catalogItemRules";
import type { MatchCandidate } from "../matching/matchLineRules";
import { presentationForLine } from "../matching/presentationRules";
import type { ScanReview } from "../scanReviewRules";
import { isLineToReview, reviewLine } from "./reviewLineRules";
import {
  buildScannedReception,
  chosenItem,
  openedEdits,
  reviewBlocker,
  reviewedTotal,
} from "./reviewRules";

interface InvoiceReviewOptions {
  readonly review: ScanReview;
  readonly products: readonly Product[];
  readonly rawMaterials: readonly RawMaterial[];
  /** Keeps what was put right, so that it outlives the page. */
  readonly onEdit: (edits: ReviewEdits) => Promise<void>;
}

/** What somebody puts right of an invoice that was read. */
export function useInvoiceReview(options: InvoiceReviewOptions) {
  const { review, products, rawMaterials, onEdit } = options;
  const { scan, match, draft } = review;
  const items = useMemo(() => toCatalogItems(products, rawMaterials), [products, rawMaterials]);
  const catalog = useMemo(
    () => new Map(items.map((item) => [catalogItemKey(item), item])),
    [items],
  );
  const [opened] = useState(() => openedEdits(review, catalog));
  const [edits, setEdits] = useState(opened);
  const { header } = edits;

  const keep = useEffectEvent(() => {
    if (edits !== opened) onEdit(edits).catch((cause) => console.error("[factura]", cause));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change is kept
  useEffect(() => keep(), [edits]);

  const lines = edits.lines.flatMap((saved, place) => {
    const [printed, found] = [scan.lines[place], match.lines[place]];
    return printed && found ? reviewLine(saved, printed, found, catalog) : [];
  });

  const changeHeader = (changes: Partial<ReviewEdits["header"]>) =>
    setEdits((current) => ({ ...current, header: { ...current.header, ...changes } }));

  const changeLine = (lineIndex: number, changes: Partial<SavedReviewLine>) =>
    setEdits((current) => ({
      ...current,
      lines: current.lines.map((line) =>
        line.lineIndex === lineIndex ? { ...line, ...changes } : line,
      ),
    }));

  /** Somebody says in what a line came: the next invoice is read so, too. */
  const choosePack = (
    lineIndex: number,
    { entryUnit, unitsPerPack }: Pick<ChosenItem, "entryUnit" | "unitsPerPack">,
  ) =>
    setEdits((current) => ({
      ...current,
      lines: current.lines.map((line) =>
        line.lineIndex === lineIndex && line.chosen
          ? {
              ...line,
              reviewed: true,
              chosen: { ...line.chosen, entryUnit, unitsPerPack, isPackChosen: true },
            }
          : line,
      ),
    }));

  const choose = (lineIndex: number, candidate: Pick<MatchCandidate, "item" | "presentation">) =>
    changeLine(lineIndex, { removed: false, reviewed: true, chosen: chosenItem(candidate) });

  const forget = useAction(async (lineIndex: number) => {
    const aliasId = lines.find((line) => line.lineIndex === lineIndex)?.match.aliasId;
    if (!aliasId) return;
    await serviceRegistry.invoiceScans.forgetAlias(aliasId);
    changeLine(lineIndex, { chosen: null, reviewed: false });
  });

  const blocker = reviewBlocker(header, lines);
  const { total, pricesWithoutIgv } = reviewedTotal(scan, lines);
  return {
    items,
    lines,
    header,
    /** With IGV. */
    total,
    pricesWithoutIgv,
    toReview: lines.filter(isLineToReview).length,
    blocker,
    activeCount: lines.filter(({ removed }) => !removed).length,
    setSupplierName: (supplierName: string) => changeHeader({ supplierName }),
    setInvoiceNumber: (invoiceNumber: string) => changeHeader({ invoiceNumber }),
    setQuantity: (lineIndex: number, quantity: string) =>
      changeLine(lineIndex, { quantity, reviewed: true }),
    setEntryCost: (lineIndex: number, entryCost: string) =>
      changeLine(lineIndex, { entryCost, reviewed: true }),
    confirmLine: (lineIndex: number) => changeLine(lineIndex, { reviewed: true }),
    removeLine: (lineIndex: number) => changeLine(lineIndex, { removed: true }),
    restoreLine: (lineIndex: number) => changeLine(lineIndex, { removed: false }),
    choose,
    choosePack,
    chooseItem(lineIndex: number, item: CatalogItem): void {
      const printed = scan.lines.find(({ index }) => index === lineIndex);
      if (printed) choose(lineIndex, { item, presentation: presentationForLine(item, printed) });
    },
    /** A choice that was made here, or before, isn't that of the learned name any more. */
    isByLearnedName: (lineIndex: number): boolean => {
      const line = edits.lines.find((saved) => saved.lineIndex === lineIndex);
      const first = opened.lines.find((saved) => saved.lineIndex === lineIndex);
      const isOfAlias = scan.lines.some(
        ({ index }, place) => index === lineIndex && match.lines[place]?.aliasId,
      );
      return isOfAlias && !draft.edits && !!line?.chosen && line.chosen === first?.chosen;
    },
    forgetAlias: forget.run,
    buildReception: () =>
      blocker ? null : buildScannedReception(review, header, lines, products, rawMaterials),
  };
}

export type InvoiceReviewing = ReturnType<typeof useInvoiceReview>;
