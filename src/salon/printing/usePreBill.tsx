import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useSession } from "#app/session";
import { displayDateTime } from "#core/calendar";
import { PreBillModal } from "#documents/tickets/PreBillModal";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import type { OpenOrderState } from "../account/useOpenOrder";
import { type PreBill, preBillBlocks } from "./preBillRules";

/** Shows the guests what they owe, and notes that they asked for it. */
export function usePreBill(
  account: OpenOrderState,
  bill: Omit<PreBill, "businessName" | "printedAt" | "lines">,
  /** As soon as the account is here. */
  opensAtOnce: boolean,
  /** Has a say before the guests see it. */
  onBefore: (show: () => Promise<void>) => Promise<void>,
) {
  const { store } = useSession();
  const [blocks, setBlocks] = useState<readonly PrintBlock[] | null>(null);

  async function show() {
    if (!(await account.requestBill())) return;
    const businessName = store?.tradeName || store?.businessName || "";
    const printedAt = displayDateTime(Date.now());
    setBlocks(preBillBlocks({ ...bill, businessName, printedAt, lines: account.pending }));
  }
  // The account can change while somebody thinks it over.
  const latestShow = useRef(show);
  useEffect(() => {
    latestShow.current = show;
  });
  const open = () => onBefore(() => latestShow.current());

  const wasOpened = useRef(false);
  const openOnce = useEffectEvent(() => {
    if (wasOpened.current) return;
    wasOpened.current = true;
    void open();
  });
  const isAwaited = opensAtOnce && account.isLive;
  useEffect(() => {
    if (isAwaited) openOnce();
  }, [isAwaited]);

  return { open, dialog: <PreBillModal blocks={blocks} onClose={() => setBlocks(null)} /> };
}
