import { useRef, useState } from "react";
import { useSession } from "#app/session";
import { displayTime } from "#core/calendar";
import type { ProductId } from "#core/db/records/ids";
import type { OpenOrder, OrderLine } from "#core/db/records/salon";
import {
  loadDirectPrinterIfAvailable,
  printTicketBlocks,
} from "#documents/printers/directPrinting";
import { PreBillModal } from "#documents/tickets/PreBillModal";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { type Comanda, comandaBlocks } from "./comandaRules";

interface ComandaFacts {
  order: OpenOrder | null;
  label: string;
  waiterName: string | undefined;
  productNames: ReadonlyMap<ProductId, string>;
}

type Marks = Pick<Comanda, "isVoid" | "isReprint" | "round">;

/** One paper for all kitchens, printed on this device. Somebody carries it over. */
export function useComanda({ order, ...facts }: ComandaFacts) {
  const { storeId } = useSession();
  /** No printer took them: people print them from what they see, one after the other. */
  const [papers, setPapers] = useState<readonly (readonly PrintBlock[])[]>([]);
  const [isPrinting, setIsPrinting] = useState(false);
  const unfinished = useRef(0);
  const whenFinished = useRef<(() => void) | null>(null);

  function finishOne() {
    unfinished.current -= 1;
    if (unfinished.current > 0) return;
    whenFinished.current?.();
    whenFinished.current = null;
  }

  async function print(lines: readonly OrderLine[], marks: Marks): Promise<void> {
    if (!order || lines.length === 0) return;
    const blocks = comandaBlocks({
      ...facts,
      ...marks,
      stationName: "COMANDA",
      orderType: order.type,
      sentAt: displayTime(Date.now()),
      lines,
    });
    unfinished.current += 1;
    const printer = marks.isReprint ? null : loadDirectPrinterIfAvailable(storeId);
    setIsPrinting(printer !== null);
    const result = printer && (await printTicketBlocks(blocks, printer));
    setIsPrinting(false);
    if (result?.status === "printed") finishOne();
    else setPapers((current) => [...current, blocks]);
  }

  return {
    print,
    isPrinting,
    /** At once, or when every paper is out: one that is left behind is a dish that nobody cooks. */
    afterPaper(action: () => void) {
      if (unfinished.current > 0) whenFinished.current = action;
      else action();
    },
    dialog: (
      <PreBillModal
        key={papers.length}
        blocks={papers[0]}
        title="Comanda"
        closeLabel="Cerrar la comanda"
        printLabel="Imprimir comanda"
        onClose={() => {
          setPapers((current) => current.slice(1));
          finishOne();
        }}
      />
    ),
  };
}
