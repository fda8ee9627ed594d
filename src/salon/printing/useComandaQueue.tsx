import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { PreBillModal } from "#documents/tickets/PreBillModal";
import type { PrintBlock } from "#documents/tickets/printBlockRules";

/** Without an id it only repeats what was printed before: nobody misses it. */
export interface ShownComanda {
  readonly id?: string;
  readonly blocks: readonly PrintBlock[];
  /** It wasn't shown at once when somebody sent it. */
  readonly comesByItself?: boolean;
}

export const unprintedText = "Cocina aún no la tiene: imprímela, o avisa antes de cerrarla.";

/** No printer took them: people print them from what they see, one after the other. */
export function useComandaQueue(onClosed?: () => void) {
  const [papers, setPapers] = useState<readonly ShownComanda[]>([]);
  const [closed, setClosed] = useState(0);
  const shown = papers[closed];

  async function finish() {
    if (shown?.id) await serviceRegistry.comandaPapers.finish(shown.id);
  }

  return {
    show: (more: readonly ShownComanda[]) => setPapers((current) => [...current, ...more]),
    dialog: (
      <PreBillModal
        key={closed}
        blocks={shown?.blocks}
        title="Comanda"
        closeLabel="Cerrar la comanda"
        printLabel="Imprimir comanda"
        untilPrinted={shown?.id && unprintedText}
        comesByItself={shown?.comesByItself}
        onPrinted={finish}
        onClose={() => {
          setClosed((count) => count + 1);
          void finish().finally(onClosed);
        }}
      />
    ),
  };
}
