import type { TenantId } from "./records/ids";

// What is kept per store in `appMeta`. The names are already saved on devices.

/** The newest of the backend's times that this device has taken over. */
export const pullCursorKey = (storeId: TenantId): string => `sync:pull-cursor:${storeId}`;

/** The newest of the backend's times that answered what this device sent. */
export const newestAnswerKey = (storeId: TenantId): string => `sync:newest-answer:${storeId}`;

/** With which start of the server this device last spoke about the store. */
export const serverStartKey = (storeId: TenantId): string => `sync:server-start:${storeId}`;

/** When the first download of the store was finished. */
export const hydratedKey = (storeId: TenantId): string => `sync:hydrated:${storeId}`;

/** When it began; gone once it is finished. */
export const hydratingKey = (storeId: TenantId): string => `sync:hydrating:${storeId}`;

/** For which waiter the store was reduced to what his phone keeps; empty for all of them. */
export const waiterScopeKey = (storeId: TenantId): string => `sync:waiter-scope:${storeId}`;

/** The key that seals the unlock codes of devices in repair. */
export const unlockKeyKey = (storeId: TenantId): string => `service-unlock-key:${storeId}`;

/** How the keys of its comandas begin that nobody has printed yet. */
export const comandaPaperPrefix = (storeId: TenantId): string => `comanda-paper:${storeId}:`;
