import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { ServiceOrderId } from "#core/db/records/serviceOrder";

interface PhotoUrl {
  /** Null while it is loading, and when this device can't get the picture now. */
  readonly url: string | null;
  readonly isLoading: boolean;
}

/** A photo of an order, ready to be shown. */
export function useServicePhotoUrl(orderId: ServiceOrderId, photoId: string): PhotoUrl {
  const { storeId } = useSession();
  const [photo, setPhoto] = useState<PhotoUrl>({ url: null, isLoading: true });

  useEffect(() => {
    let isShown = true;
    let url: string | null = null;
    setPhoto({ url, isLoading: true });
    const scope = { tenantId: storeId, storeId };
    serviceRegistry.servicePhotos
      .getPhoto(scope, orderId, photoId)
      .catch(() => null)
      .then((picture) => {
        if (!isShown) return;
        url = picture && URL.createObjectURL(picture);
        setPhoto({ url, isLoading: false });
      });
    return () => {
      isShown = false;
      if (url) URL.revokeObjectURL(url);
    };
  }, [storeId, orderId, photoId]);

  return photo;
}
