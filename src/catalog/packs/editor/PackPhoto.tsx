/*
 * Shows the picture of a pack item, taking one already known from the item before one it reads
 * itself. An IntersectionObserver waits until the element is in view, then stops and asks the pack
 * service once.
 */
import { useEffect, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import type { EditedPackItem } from "./packEditorRules";

/** Fetches its picture once it is in view: a whole pack weighs many megabytes. */
export function PackPhoto({ item }: { item: EditedPackItem }) {
  const { id, name, image, hasImage } = item;
  const photo = useRef<HTMLImageElement>(null);
  const [fetched, setFetched] = useState<string | null>(null);
  // Only undefined means that the picture isn't known here. Once one was fetched this turns false,
  // the effect runs again and sets up no new observer.
  const isMissing = hasImage && image === undefined && fetched === null;

  useEffect(() => {
    if (!photo.current || !isMissing) return;
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      serviceRegistry.catalogPack.readImage(id).then(setFetched, () => {}); // its place stays empty
    });
    observer.observe(photo.current);
    return () => observer.disconnect();
  }, [id, isMissing]);

  return <img ref={photo} src={image ?? fetched ?? undefined} alt={name} decoding="async" />;
}
