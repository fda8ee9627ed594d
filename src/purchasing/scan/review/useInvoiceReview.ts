import { useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { sumCents } from "#core/db/money/cents";
import type { ReviewEdits, SavedReviewLine } from "#core/db/records/invoiceScan";
import type { Product, RawMaterial } from "#core/db/records/product";
import { type CatalogItem, catalogItemKey, toCatalogItems } from "../matching/catalogItemRules";
import type { MatchCandidate } from "../matching/matchLineRules";
import { presentationForLine } from "../matching/presentationRules";
import type { ScanReview } from "../scanReviewRules";
import { isLineToReview, lineAmount, type ReviewLine, reviewLine } from "./reviewLineRules";
import { buildScannedReception, chosenItem, openedEdits, reviewBlocker } from "./reviewRules";

/** What somebody puts right of an invoice before its goods come in. It starts with what was read. */
export function useInvoiceReview(
  review: ScanReview,
  products: readonly Product[],
  rawMaterials: readonly RawMaterial[],
) {
  const items = useMemo(() => toCatalogItems(products, rawMaterials), [products, rawMaterials]);
  const catalog = useMemo(
    () => new Map(items.map((item) => [catalogItemKey(item), item])),
    [items],
  );
  const [opened] = useState(() => openedEdits(review, catalog));
  const [edits, setEdits] = useState<ReviewEdits>(opened);
  const { header } = edits;
  const lines = useMemo(
    () =>
      edits.lines.flatMap((saved, place) => {
        const printed = review.scan.lines[place];
        const match = review.match.lines[place];
        return printed && match ? reviewLine(saved, printed, match, catalog) : [];
      }),
    [edits.lines, review, catalog],
  );
  const left = lines.filter(({ removed }) => !removed);

  const change = (lineIndex: number, changes: Partial<SavedReviewLine>) =>
    setEdits((current) => ({
      ...current,
      lines: current.lines.map((line) =>
        line.lineIndex === lineIndex ? { ...line, ...changes } : line,
      ),
    }));
  const changeHeader = (changes: Partial<ReviewEdits["header"]>) =>
    setEdits((current) => ({ ...current, header: { ...current.header, ...changes } }));
  const choose = (
    { lineIndex }: SavedReviewLine,
    candidate: Pick<MatchCandidate, "item" | "presentation">,
  ) => change(lineIndex, { removed: false, reviewed: true, chosen: chosenItem(candidate) });

  return {
    items,
    edits,
    header,
    lines,
    total: sumCents(left.map((line) => lineAmount(line) ?? 0)),
    toReview: lines.filter(isLineToReview).length,
    blocker: reviewBlocker(header, lines),
    activeCount: left.length,
    changeHeader,
    setQuantity: ({ lineIndex }: ReviewLine, quantity: string) =>
      change(lineIndex, { quantity, reviewed: true }),
    setEntryCost: ({ lineIndex }: ReviewLine, entryCost: string) =>
      change(lineIndex, { entryCost, reviewed: true }),
    confirmLine: ({ lineIndex }: ReviewLine) => change(lineIndex, { reviewed: true }),
    removeLine: ({ lineIndex }: ReviewLine) => change(lineIndex, { removed: true }),
    restoreLine: ({ lineIndex }: ReviewLine) => change(lineIndex, { removed: false }),
    choose,
    /** Something that the line didn't propose. */
    chooseItem: (line: ReviewLine, item: CatalogItem) =>
      choose(line, { item, presentation: presentationForLine(item, line.printed) }),
    /** The name that chose it was learned, and nobody has chosen since. */
    isByLearnedName: ({ lineIndex, chosen, match }: ReviewLine): boolean =>
      match.aliasId !== null &&
      chosen !== null &&
      review.draft.edits === undefined &&
      chosen === opened.lines.find((line) => line.lineIndex === lineIndex)?.chosen,
    async forgetAlias({ lineIndex, match }: ReviewLine): Promise<void> {
      if (!match.aliasId) return;
      await serviceRegistry.invoiceScans.forgetAlias(match.aliasId);
      change(lineIndex, { chosen: null, reviewed: false });
    },
    buildReception: () => buildScannedReception(review, header, lines, products, rawMaterials),
  };
}

export type InvoiceReview = ReturnType<typeof useInvoiceReview>;
