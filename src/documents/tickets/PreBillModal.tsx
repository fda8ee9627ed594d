import { useContext, useMemo, useState } from "react";
import { SessionContext } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import type { TenantId } from "#core/db/records/ids";
import { loadDirectPrinterIfAvailable, printTicketBlocks } from "../printers/directPrinting";
import { PreviewBlock } from "./PreviewBlock";
import type { PrintBlock } from "./printBlockRules";
import { TicketDialog } from "./TicketDialog";

interface PreBillModalProps {
  /** Whose printer it goes to, where nobody is signed in. */
  storeId?: TenantId;
  /** None: the dialog is closed. */
  blocks: readonly PrintBlock[] | null | undefined;
  title?: string;
  badge?: string;
  closeLabel?: string;
  printLabel?: string;
  /** What somebody has to know who closes it without printing. */
  untilPrinted?: string | undefined;
  /** Nobody has asked for it just now. */
  comesByItself?: boolean | undefined;
  /** Called when printing starts, whichever way it goes. */
  onPrint?: (() => void) | undefined;
  /** It is on paper, as far as this device can tell. */
  onPrinted?: (() => void) | undefined;
  onClose: () => void;
}

/** Shows any ticket as it will print, and prints it. */
export function PreBillModal({ blocks, ...props }: PreBillModalProps) {
  return blocks ? <OpenPreview blocks={blocks} {...props} /> : null;
}

interface PrintStatus {
  text: string;
  variant?: "success" | "danger";
}

type OpenPreviewProps = PreBillModalProps & { blocks: readonly PrintBlock[] };

function OpenPreview(props: OpenPreviewProps) {
  const { blocks, title = "Precuenta", printLabel = "Imprimir precuenta" } = props;
  const session = useContext(SessionContext);
  const storeId = props.storeId ?? session?.storeId;
  const config = useMemo(() => loadDirectPrinterIfAvailable(storeId), [storeId]);
  const [status, setStatus] = useState<PrintStatus | null>(null);
  const [isPrinted, setIsPrinted] = useState(false);

  function finish() {
    setIsPrinted(true);
    props.onPrinted?.();
  }

  async function print() {
    props.onPrint?.();
    if (!config) {
      window.print();
      finish();
      return;
    }
    setStatus({ text: `Imprimiendo en ${config.printerName}...` });
    const result = await printTicketBlocks(blocks, config);
    if (result.status === "printed") finish();
    setStatus(
      result.status === "printed"
        ? { variant: "success", text: `${title} enviada a ${config.printerName}` }
        : { variant: "danger", text: `No se pudo imprimir: ${result.error}` },
    );
  }

  return (
    <TicketDialog
      title={title}
      {...(props.badge && { badge: props.badge })}
      paper="80mm"
      closeLabel={props.closeLabel ?? "Cerrar la precuenta"}
      printLabel={config ? `Imprimir en ${config.printerName}` : printLabel}
      onPrint={print}
      onClose={props.onClose}
      ignoresClicksBeside
      comesByItself={props.comesByItself}
      notice={
        props.untilPrinted && !isPrinted && <Notice variant="warning">{props.untilPrinted}</Notice>
      }
      extras={status && <Notice variant={status.variant}>{status.text}</Notice>}
    >
      {blocks.map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the blocks of a ticket never change places
        <PreviewBlock key={index} block={block} />
      ))}
    </TicketDialog>
  );
}
