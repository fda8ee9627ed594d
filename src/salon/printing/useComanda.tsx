/*
 * Turns the lines sent from one order into a single kitchen paper and gets it printed, by the
 * device's own printer or through a dialog where somebody prints it by hand. A direct print that
 * fails falls back to that same dialog. Both paths add to one count of papers still out, and
 * finishOne takes from it, so an action given to afterPaper waits until the count is back at zero.
 */
import { useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { displayTime } from "#core/calendar";
import type { ProductId } from "#core/db/records/ids";
import type { OpenOrder, OrderLine } from "#core/db/records/salon";
import {
  loadDirectPrinterIfAvailable,
  printTicketBlocks,
} from "#documents/printers/directPrinting";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import type { ComandaPaper } from "./comandaPapers";
import { type Comanda, comandaBlocks } from "./comandaRules";
import { type ShownComanda, useComandaQueue } from "./useComandaQueue";

interface ComandaFacts {
  waiterName: string | undefined;
  productNames: ReadonlyMap<ProductId, string>;
}

interface Told extends Pick<Comanda, "isVoid" | "isReprint" | "round" | "label"> {
  readonly order: OpenOrder;
  readonly lines: readonly OrderLine[];
}

/** One paper for all kitchens, printed on this device. Somebody carries it over. */
export function useComanda(facts: ComandaFacts) {
  const { storeId } = useSession();
  const [isPrinting, setIsPrinting] = useState(false);
  // A ref and not state: finishOne has to read the count as it is now, also from a print that
  // began several renders ago.
  const unfinished = useRef(0);
  const whenFinished = useRef<(() => void) | null>(null);
  const queue = useComandaQueue(finishOne);

  function finishOne() {
    unfinished.current -= 1;
    if (unfinished.current > 0) return;
    whenFinished.current?.();
    whenFinished.current = null;
  }

  function show(paper: ShownComanda) {
    unfinished.current += 1;
    queue.show([paper]);
  }

  return {
    write: ({ order, ...told }: Told): PrintBlock[] =>
      comandaBlocks({
        ...facts,
        ...told,
        stationName: "COMANDA",
        orderType: order.type,
        sentAt: displayTime(Date.now()),
      }),

    show,

    /** By itself where this device has a printer of its own. */
    async print(paper: ComandaPaper): Promise<void> {
      const printer = loadDirectPrinterIfAvailable(storeId);
      if (!printer) return show(paper);
      unfinished.current += 1;
      setIsPrinting(true);
      const result = await printTicketBlocks(paper.blocks, printer);
      setIsPrinting(false);
      if (result.status === "printed") await serviceRegistry.comandaPapers.finish(paper.id);
      else show({ ...paper, comesByItself: true });
      // After a failed print the count goes to 1, to 2 in show and back to 1 here, so the paper in
      // the dialog still holds back the waiting action.
      finishOne();
    },
    isPrinting,
    /** At once, or when every paper is out: one that is left behind is a dish that nobody cooks. */
    afterPaper(action: () => void) {
      if (unfinished.current > 0) whenFinished.current = action;
      else action();
    },
    dialog: queue.dialog,
  };
}
