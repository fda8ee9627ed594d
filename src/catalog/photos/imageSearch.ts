import { openExternalLink } from "#app/host/nativeHost";

const searchHost: string = import.meta.env.VITE_IMAGE_SEARCH_HOST || "www.google.com";

/** Looks for photos of something, beside the application. */
export function openImageSearch(term: string): void {
  const address = imageSearchAddress(term, searchHost);
  if (!openExternalLink(address)) window.open(address, "_blank", "noopener");
}

export const imageSearchAddress = (term: string, host: string): string =>
  `https://${host}/search?tbm=isch&q=${encodeURIComponent(term.trim())}&tbs=itp:photo`;
