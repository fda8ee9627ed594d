import type { ApprovalRequestId, IsoTime, TenantId } from "./ids";

/** One entry of the device's own key-value store. */
export interface AppMetaEntry {
  readonly key: string;
  readonly value: string;
  /** A key that nobody can read out again, and no text could hold. */
  readonly cryptoKey?: CryptoKey;
  readonly updatedAt: IsoTime;
}

/**
 * Something that people count among what waits to be sent. It is never sent itself: the changed records travel by
 * themselves. While there is one, its store isn't wiped off the device, and a failed cycle is soon tried again.
 */
export interface SyncQueueEvent {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly eventType:
    | "CREATE_SALE"
    | "CANCEL_SALE"
    | "CHANGE_PAYMENT_METHOD"
    | "ADJUST_STOCK"
    | "APPROVAL_REQUEST";
  readonly payload: Readonly<Record<string, unknown>>;
  readonly idempotencyKey?: string;
  readonly createdAt: IsoTime;
  readonly retryCount: number;
  readonly lastAttemptAt?: IsoTime;
  readonly lastError?: string;
}

/** What the backend is known to hold of one record. */
export interface SyncStateEntry {
  readonly key: string;
  readonly tenantId: TenantId;
  readonly entity: string;
  readonly recordId: string;
  readonly hash: string;
  /** The stock of that version; what was sold since travels as the difference. */
  readonly baseStock?: number;
  /** The backend's `updated_at`, as unchanged text. */
  readonly cloudUpdatedAt?: string;
  /** Present from before a record is sent until the answer is applied. */
  readonly stockOpId?: string;
  /** The backend was restored from a copy that lacks this version. */
  readonly isLost?: true;
}

/** A deletion that the backend must still learn of. */
export interface DeleteMark {
  readonly key: string;
  readonly entity: string;
  readonly recordId: string;
  readonly tenantId: TenantId | null;
  readonly deletedAt: IsoTime;
  /** By it an administrator is asked about this very deletion: the device deleted very many at once. */
  readonly requestId?: ApprovalRequestId;
}
