/*
 * Holds the state of a model's review of the order being edited. Running the review builds the
 * items, sends them and keeps the proposals that come back as the outcome. The proposals are then
 * joined with the current packs on each render, and leave the outcome as they are accepted or
 * dismissed. Only accepting writes to the order, through setPacks.
 */
import { useState } from "react";
import { useIsOnline } from "#access/approvals/flow/useIsOnline";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { limaDate } from "#core/calendar";
import type { ProductId } from "#core/db/records/ids";
import type { OrderEditing } from "../editor/useOrderEditor";
import { requestReorderReview } from "./requestReorderReview";
import { buildReviewItems, type ReviewAdjustment } from "./reviewRules";

/** What a model proposes for a product, as long as nobody has decided on it. */
interface Proposal extends ReviewAdjustment {
  readonly productId: ProductId;
  readonly productName: string;
}

interface PendingProposal extends Proposal {
  /** Packs in the order now, and with the proposal. */
  readonly current: number;
  readonly proposed: number;
}

/**
 * Null in the state until a review has succeeded; a failed one throws before setOutcome and leaves
 * the earlier outcome as it was.
 */
interface ReviewOutcome {
  readonly proposals: readonly Proposal[];
  /** How many products were found to be right, when all were. */
  readonly unchangedCount?: number;
}

/** A second opinion on the order, by a model that learns neither names nor customers. */
export function useReorderReview({ rows, salesByWeek, settings, packs, setPacks }: OrderEditing) {
  const { storeId } = useSession();
  const online = useIsOnline();
  const [outcome, setOutcome] = useState<ReviewOutcome | null>(null);

  const review = useAction(async () => {
    const items = buildReviewItems(rows, salesByWeek());
    if (items.length === 0) throw new Error("No hay ventas ni sugerido que revisar.");
    const { leadTimeDays, orderEveryDays } = settings;
    // Only the item half of each entry is sent. The product ids stay here, and the ref leads back
    // to them.
    const request = { leadTimeDays, orderEveryDays, items: items.map(({ item }) => item) };
    const answer = await requestReorderReview({ today: limaDate(new Date()), ...request }, storeId);
    if (!answer.ok) throw new Error(answer.error);
    const names = new Map(rows.map(({ productId, name }) => [productId, name]));
    const proposals = answer.value.map((adjustment) => {
      // A ref is the item's place in this very list, since buildReviewItems numbers the items
      // after filtering and cutting. Reordering the list before this point would pin proposals to
      // the wrong products.
      const productId = items[adjustment.ref]?.productId ?? "";
      return { ...adjustment, productId, productName: names.get(productId) ?? "Producto" };
    });
    // The count is set only when the model proposed nothing. Dismissing the last proposal later
    // leaves it undefined, so an emptied list isn't taken for an order found right.
    setOutcome({
      proposals,
      ...(proposals.length === 0 && { unchangedCount: items.length }),
    });
  });

  // Worked out anew from the packs, so an edit made meanwhile moves both numbers. With 3 packs and
  // a change of -5, proposed stops at 0.
  const pending = outcome?.proposals.map((proposal): PendingProposal => {
    const current = packs.get(proposal.productId) ?? 0;
    return { ...proposal, current, proposed: Math.max(0, current + proposal.deltaPacks) };
  });
  // The ref is enough to tell proposals apart, as parseReviewAdjustments takes one for each item.
  const dismiss = ({ ref }: Proposal) =>
    setOutcome(
      (shown) =>
        shown && { ...shown, proposals: shown.proposals.filter((other) => other.ref !== ref) },
    );

  return {
    online,
    isLoading: review.isRunning,
    error: review.error,
    pending: pending ?? [],
    unchangedCount: outcome?.unchangedCount,
    review: review.run,
    accept(proposal: PendingProposal): void {
      setPacks(proposal.productId, proposal.proposed);
      dismiss(proposal);
    },
    acceptAll(): void {
      for (const { productId, proposed } of pending ?? []) setPacks(productId, proposed);
      setOutcome((shown) => shown && { ...shown, proposals: [] });
    },
    dismiss,
  };
}
