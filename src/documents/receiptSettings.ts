// Addresses that differ from one deployment to another. The server reads them too: the browser tests run it without a
// build, where there are no settings at all.

/** Where anybody can look up an electronic document. */
export const taxAuthorityHost: string =
  import.meta.env?.VITE_TAX_AUTHORITY_HOST || "www.sunat.gob.pe";

/** The host of the public receipt pages; empty: the server that the application came from. */
export const receiptLinkHost: string = import.meta.env?.VITE_RECEIPT_HOST || "";

/** Opens a conversation with the number that follows it. */
export const chatLinkAddress: string = import.meta.env?.VITE_CHAT_LINK || "https://wa.me/";
