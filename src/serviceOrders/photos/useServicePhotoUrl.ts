import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { ServiceOrderId } from "#core/db/records/serviceOrder";

interface PhotoUrl {
  /** Null while it is loading, and when this device can't get the picture now. */
  readonly url: string | null;
  readonly isLoading: boolean;
}

/** The event of a new photo arrives before its picture does, and a connection comes back. */
const retryAfterMs = 10_000;

/** A photo of an order, ready to be shown. */
export function useServicePhotoUrl(orderId: ServiceOrderId, photoId: string): PhotoUrl {
  const { storeId } = useSession();
  const [photo, setPhoto] = useState<PhotoUrl>({ url: null, isLoading: true });

  useEffect(() => {
    let isShown = true;
    let url: string | null = null;
    let retry: ReturnType<typeof setTimeout> | undefined;
    const scope = { tenantId: storeId, storeId };

    async function load() {
      const { servicePhotos } = serviceRegistry;
      const picture = await servicePhotos.getPhoto(scope, orderId, photoId).catch(() => null);
      if (!isShown) return;
      url = picture && URL.createObjectURL(picture);
      setPhoto({ url, isLoading: false });
      if (!url) retry = setTimeout(load, retryAfterMs);
    }

    setPhoto({ url, isLoading: true });
    void load();
    return () => {
      isShown = false;
      clearTimeout(retry);
      if (url) URL.revokeObjectURL(url);
    };
  }, [storeId, orderId, photoId]);

  return photo;
}
