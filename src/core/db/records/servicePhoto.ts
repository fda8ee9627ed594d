import type { IsoTime, TenantId } from "./ids";
import type { ServiceOrderId } from "./serviceOrder";

/** A photo of a device, or the mark that its copy on the server still has to go. It never leaves with the records. */
export interface ServicePhotoRow {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly storeId: TenantId;
  readonly orderId: ServiceOrderId;
  readonly data?: Blob;
  readonly createdAt: IsoTime;
  readonly uploadedAt?: IsoTime;
  readonly removedAt?: IsoTime;
  /** The server doesn't know of it yet. Absent once it does: an index finds the others among thousands. */
  readonly isWaiting?: 1;
}
