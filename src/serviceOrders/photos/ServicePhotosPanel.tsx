/*
 * Lists the photos of an order as tiles, adds new ones and opens the viewer for the one that was
 * clicked. The list is worked out from the order's events on each render, so the panel keeps no
 * copy that could go stale. Its own state is just which photo is open. A new picture is first
 * shrunk, then stored on the device, and then a sync is asked for.
 */
import { Camera, ImageOff } from "lucide-react";
import { useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { useAction } from "#app/widgets/useAction";
import { browserImageCodec } from "#catalog/photos/browserImageCodec";
import { PictureInput } from "#catalog/photos/PictureInput";
import type { ServiceOrderId } from "#core/db/records/serviceOrder";
import { generateUuid } from "#core/uuid";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { useServiceActor } from "../useServiceActor";
import { prepareServicePhoto } from "./prepareServicePhoto";
import styles from "./ServicePhotosPanel.module.css";
import { ServicePhotoViewer } from "./ServicePhotoViewer";
import { canAddPhoto, currentPhotos, maxPhotosPerOrder } from "./servicePhotoRules";
import { syncServicePhotosSoon } from "./useServicePhotoSync";
import { useServicePhotoUrl } from "./useServicePhotoUrl";

interface ServicePhotosPanelProps {
  detail: ServiceOrderDetailData;
  /** The order is open, and this person works here. */
  canWrite: boolean;
}

/** How the device looked when it came in. */
export function ServicePhotosPanel({ detail, canWrite }: ServicePhotosPanelProps) {
  const { order, events } = detail;
  const { storeId } = useSession();
  const { scope, actor } = useServiceActor();
  // The visible button clicks this input, which opens the file choice.
  const field = useRef<HTMLInputElement>(null);
  // Holds the id and not the position, because positions shift when an earlier photo is removed.
  const [openId, setOpenId] = useState<string | null>(null);
  const photos = currentPhotos(events);
  // Decides what is shown; addPhoto checks status and number again when it writes.
  const canAdd = canWrite && canAddPhoto(order, photos);
  // Gives -1 when none is open, or when the open photo is no longer in the list.
  const openIndex = photos.findIndex(({ photoId }) => photoId === openId);
  // Index -1 reads as undefined, so the viewer goes away by itself in that case.
  const opened = photos[openIndex];

  const add = useAction(async (file: File) => {
    // An unusable file throws here, before anything is stored, and its sentence appears in the
    // panel.
    const photo = { id: generateUuid(), blob: await prepareServicePhoto(file, browserImageCodec) };
    await serviceRegistry.servicePhotos.addPhoto(scope, order.id, photo, actor());
    syncServicePhotosSoon(storeId);
  });

  // Must stay below the hooks, since React needs them to run in the same order on each render. A
  // closed order without photos shows no panel, while one with photos still shows them.
  if (photos.length === 0 && !canAdd) return null;
  return (
    <SectionCard
      title="Fotos del equipo"
      actions={<span className={styles.count}>{`${photos.length} de ${maxPhotosPerOrder}`}</span>}
    >
      <div className={styles.content}>
        {photos.length === 0 && <p>Sin fotos. Sirven de prueba de cómo llegó el equipo.</p>}
        {photos.length > 0 && (
          <ul className={styles.photos}>
            {photos.map(({ photoId }, index) => (
              <li key={photoId}>
                <PhotoTile
                  orderId={order.id}
                  photoId={photoId}
                  position={index + 1}
                  onOpen={() => setOpenId(photoId)}
                />
              </li>
            ))}
          </ul>
        )}
        {canAdd && (
          <div>
            <PictureInput field={field} label="Elegir foto del equipo" onPick={add.run} />
            <ActionButton
              label={add.isRunning ? "Preparando foto..." : "Agregar foto"}
              icon={Camera}
              variant="secondary"
              size="sm"
              isBusy={add.isRunning}
              onClick={() => field.current?.click()}
            />
          </div>
        )}
        {add.error && <Notice variant="danger">{add.error}</Notice>}
      </div>
      {opened && (
        <ServicePhotoViewer
          detail={detail}
          photo={opened}
          position={openIndex + 1}
          canRemove={canWrite}
          onClose={() => setOpenId(null)}
        />
      )}
    </SectionCard>
  );
}

interface PhotoTileProps {
  orderId: ServiceOrderId;
  photoId: string;
  position: number;
  onOpen: () => void;
}

/**
 * Each tile gets its own url, so one picture that is slow or can't be had doesn't hold up the
 * others. The label for screen readers stays the same in all three states: picture, loading, not
 * available.
 */
function PhotoTile({ orderId, photoId, position, onOpen }: PhotoTileProps) {
  const { url, isLoading } = useServicePhotoUrl(orderId, photoId);
  return (
    <button
      type="button"
      aria-label={`Ver foto ${position}`}
      className={styles.tile}
      onClick={onOpen}
    >
      {url && <img src={url} alt={`Foto ${position} del equipo`} />}
      {isLoading && "Cargando..."}
      {!url && !isLoading && (
        <>
          <ImageOff size={20} />
          Se ve con internet
        </>
      )}
    </button>
  );
}
