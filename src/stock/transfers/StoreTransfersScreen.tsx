/*
 * Shows the store's transfers with filters and key figures, and opens the dialogs to dispatch,
 * receive, cancel or read one. useStoreTransfers holds the list together with its search and
 * status, and the filters, figures and table all work on that one object. A single dialog state
 * decides which dialog is open and for which transfer. Cancelling runs through useAction, whose
 * state locks the table, feeds the confirmation and fills the error notice above the list.
 */
import { Truck, Undo2 } from "lucide-react";
import { use, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { FailedState } from "#app/widgets/FailedState";
import { useFormFactor } from "#app/widgets/formFactor";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { useAction } from "#app/widgets/useAction";
import type { Product } from "#core/db/records/product";
import type { StoreTransfer } from "#core/db/records/transfer";
import { DispatchTransferModal } from "./dispatch/DispatchTransferModal";
import { ReceiveTransferModal } from "./reception/ReceiveTransferModal";
import { PhoneTransferFilters, TransferFilterBar } from "./TransferFilterBar";
import { TransferGuideModal } from "./TransferGuideModal";
import { TransferKpis } from "./TransferKpis";
import { TransfersExportButton } from "./TransfersExportButton";
import { TransfersTable } from "./TransfersTable";
import { useStoreTransfers } from "./useStoreTransfers";

interface StoreTransfersScreenProps {
  /** Those of the store on the screen. */
  products: readonly Product[];
  onBackToApps: () => void;
}

/**
 * One value for all dialogs, so two can't be open at once. Each kind but DISPATCH has to bring its
 * transfer, which spares the dialogs a check for a missing one.
 */
type OpenDialog =
  | { readonly kind: "DISPATCH" }
  | { readonly kind: "GUIDE" | "RECEPTION" | "CANCELLATION"; readonly transfer: StoreTransfer };

/** What the stores of a business send each other. */
export function StoreTransfersScreen(props: StoreTransfersScreenProps) {
  const { products, onBackToApps } = props;
  const { user, isReadOnly } = useSession();
  // May be empty; then the screen falls back on its own title.
  const shell = use(ShellHeaderContext); // names the module and leads back already
  // Decides where things go: on a phone the key figures and the export button move in with the
  // filters, elsewhere the button stands in the header.
  const isPhone = useFormFactor().formFactor === "PHONE";
  const list = useStoreTransfers();
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const close = () => setDialog(null);

  // Takes the transfer as an argument, because close() has already emptied the dialog state when
  // the service is called.
  const cancel = useAction(async (transfer: StoreTransfer) => {
    close(); // a failure shows above the list
    await serviceRegistry.transfers.cancelTransfer(transfer.id, user);
  }, "Error al anular el despacho.");

  // The way in for the buttons of the header and the table. It clears the error of an earlier
  // cancellation, which would otherwise stay above the list while something else is being done.
  function open(next: OpenDialog) {
    cancel.clearError();
    setDialog(next);
  }

  // Loading, failure and table exclude each other, while the error of a cancellation shows beside
  // any of them. After a dispatch the dialog changes straight to the guide of the new transfer,
  // without closing in between. The confirmation gets the state of the cancel action, but with a
  // run that already knows its transfer, since the dialog has none to pass.
  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Traslados entre tiendas"}
        onBack={onBackToApps}
        badge={isReadOnly && "Solo lectura"}
        actions={
          <>
            {!isPhone && <TransfersExportButton />}
            {!isReadOnly && (
              <ActionButton
                label="Nuevo traslado"
                icon={Truck}
                onClick={() => open({ kind: "DISPATCH" })}
              />
            )}
          </>
        }
      />
      {isPhone ? (
        <PhoneTransferFilters list={list} actions={<TransfersExportButton />} />
      ) : (
        <>
          <TransferKpis list={list} />
          <TransferFilterBar list={list} />
        </>
      )}
      {cancel.error && <Notice variant="danger">{cancel.error}</Notice>}
      {list.isLoading && <Loading />}
      {list.hasFailed && (
        <FailedState
          title="No se pudieron leer los traslados"
          description="Siguen guardados en este equipo. Intenta de nuevo."
          onAction={list.retry}
        />
      )}
      {!list.isLoading && !list.hasFailed && (
        <TransfersTable
          transfers={list.shown}
          listKey={list.listKey}
          isBusy={cancel.isRunning}
          onOpenGuide={(transfer) => open({ kind: "GUIDE", transfer })}
          onCancel={(transfer) => open({ kind: "CANCELLATION", transfer })}
          onReceive={(transfer) => open({ kind: "RECEPTION", transfer })}
        />
      )}

      {dialog?.kind === "DISPATCH" && (
        <DispatchTransferModal
          products={products}
          onDispatched={(transfer) => setDialog({ kind: "GUIDE", transfer })}
          onClose={close}
        />
      )}
      {dialog?.kind === "GUIDE" && (
        <TransferGuideModal transfer={dialog.transfer} onClose={close} />
      )}
      {dialog?.kind === "RECEPTION" && (
        <ReceiveTransferModal transfer={dialog.transfer} onReceived={close} onClose={close} />
      )}
      {dialog?.kind === "CANCELLATION" && (
        <ConfirmDialog
          title={`¿Deseas anular el traslado ${dialog.transfer.transferNumber}?`}
          icon={Undo2}
          confirmLabel="Anular despacho"
          isDanger
          action={{ ...cancel, run: () => cancel.run(dialog.transfer) }}
          onClose={close}
        >
          La mercadería despachada retornará al stock de tu tienda.
        </ConfirmDialog>
      )}
    </PageContainer>
  );
}
