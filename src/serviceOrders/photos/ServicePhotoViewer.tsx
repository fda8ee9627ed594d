/*
 * Shows one photo of an order in a modal, with the time and the person who took it, and offers its
 * removal. Removing takes two clicks: the first changes the button and shows a warning, the second
 * runs the action. The dialog is busy while that runs and shows its error in the footer.
 */
import { Image as ImageIcon } from "lucide-react";
import { useId, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { shortDateTime } from "../detail/orderFactRules";
import { usePersonNames } from "../detail/usePersonNames";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { useServiceActor } from "../useServiceActor";
import styles from "./ServicePhotoViewer.module.css";
import type { OrderPhoto } from "./servicePhotoRules";
import { syncServicePhotosSoon } from "./useServicePhotoSync";
import { useServicePhotoUrl } from "./useServicePhotoUrl";

interface ServicePhotoViewerProps {
  detail: ServiceOrderDetailData;
  photo: OrderPhoto;
  /**
   * Counted from 1, for the title and the alternative text.
   */
  position: number;
  /**
   * Only shows or hides the button; the store still refuses to change a closed order.
   */
  canRemove: boolean;
  onClose: () => void;
}

export function ServicePhotoViewer(props: ServicePhotoViewerProps) {
  const { detail, photo, position, canRemove, onClose } = props;
  const { photoId, at, actorId } = photo;
  const { order } = detail;
  const { storeId } = useSession();
  const { scope, actor } = useServiceActor();
  const nameOf = usePersonNames(detail);
  // No url after loading means that the picture can't be had now, and a sentence says so.
  const { url, isLoading } = useServicePhotoUrl(order.id, photoId);
  // Goes back to false only by closing the viewer, which drops this state.
  const [isSure, setIsSure] = useState(false);

  // Closing comes last, so a failed removal leaves the viewer open with its error.
  const remove = useAction(async () => {
    await serviceRegistry.servicePhotos.removePhoto(scope, order.id, photoId, actor());
    // Not awaited: the removal is already stored here, and the viewer need not wait for the
    // server.
    syncServicePhotosSoon(storeId);
    onClose();
  });

  return (
    <ModalShell
      id={useId()}
      title={`Foto ${position}`}
      icon={ImageIcon}
      wide
      onClose={onClose}
      isBusy={remove.isRunning}
      footer={
        <>
          {remove.error && <Notice variant="danger">{remove.error}</Notice>}
          <ActionButton
            label="Cerrar"
            variant="secondary"
            isBusy={remove.isRunning}
            onClick={onClose}
          />
          {canRemove && (
            <ActionButton
              label={isSure ? "Sí, quitar la foto" : "Quitar foto"}
              variant="danger"
              isBusy={remove.isRunning}
              onClick={() => (isSure ? remove.run() : setIsSure(true))}
            />
          )}
        </>
      }
    >
      <div className={styles.content}>
        {url && <img src={url} alt={`Foto ${position} del equipo`} className={styles.photo} />}
        {isLoading && <p>Cargando la foto...</p>}
        {!url && !isLoading && <p>Esta foto se tomó en otro equipo y se ve con internet.</p>}
        <p>{`Tomada el ${shortDateTime(at)} por ${nameOf(actorId)}`}</p>
        {isSure && (
          <Notice variant="warning">La foto se quita de la orden en todos los equipos.</Notice>
        )}
      </div>
    </ModalShell>
  );
}
