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
  const [first] = papers;

  async function finish() {
    if (first?.id) await serviceRegistry.comandaPapers.finish(first.id);
  }

  return {
    show: (more: readonly ShownComanda[]) => setPapers((current) => [...current, ...more]),
    dialog: (
      <PreBillModal
        key={papers.length}
        blocks={first?.blocks}
        title="Comanda"
        closeLabel="Cerrar la comanda"
        printLabel="Imprimir comanda"
        untilPrinted={first?.id && unprintedText}
        comesByItself={first?.comesByItself}
        onPrinted={finish}
        onClose={() => {
          setPapers((current) => current.slice(1));
          void finish().finally(onClosed);
        }}
      />
    ),
  };
}
