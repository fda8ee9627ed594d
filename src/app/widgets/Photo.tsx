import { useEffect, useRef, useState } from "react";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { localDb } from "#core/db/localDatabase";
import { isPhotoName } from "#core/db/photos";

interface PhotoProps {
  /** As a record names it. */
  source: string;
  alt?: string;
}

/** Shows a photo by its name. It is read once it is in view, and appears when it has arrived on this device. */
export function Photo({ source, alt = "" }: PhotoProps) {
  const image = useRef<HTMLImageElement>(null);
  const [isSeen, setIsSeen] = useState(false);
  const isNamed = isPhotoName(source);
  const photo = useLiveQuery(
    () => (isNamed && isSeen ? localDb.photos.get(source) : undefined),
    [source, isNamed, isSeen],
  );

  useEffect(() => {
    if (!image.current) return;
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) setIsSeen(true);
    });
    observer.observe(image.current);
    return () => observer.disconnect();
  }, []);

  const content = isNamed ? photo?.content : source;
  return <img ref={image} src={content} alt={alt} decoding="async" />;
}
