import type { IsoTime, TenantId, UserId } from "./ids";

export type UserRole =
  "SUPERADMIN" | "ADMIN" | "AREA_MANAGER" | "SUPERVISOR" | "CASHIER" | "BAKER" | "WAITER";

export interface User {
  readonly id: UserId;
  /** The home store. */
  readonly tenantId: TenantId;
  readonly name: string;
  /** Trimmed and in lower case. */
  readonly email: string;
  readonly role: UserRole;
  /** PBKDF2-SHA256 as 64 hexadecimal digits. A manager's never leaves the device where it was made. */
  readonly passwordHash?: string;
  /** Iteration count, "$" and 32 hexadecimal digits; without a count it is 100,000. */
  readonly salt?: string;
  /** Empty or absent: what the role may open by default. */
  readonly allowedModules?: readonly string[];
  /** Further stores that an area manager administers. */
  readonly storeIds?: readonly TenantId[];
  readonly waiterPinHash?: string;
  readonly waiterPinSalt?: string;
  /** The sign-in that holds this user now. */
  readonly activeSession?: {
    readonly id: string;
    readonly startedAt: IsoTime;
    readonly deviceName: string;
  };
  readonly createdAt: IsoTime;
  readonly updatedAt?: IsoTime;
  readonly avatarUrl?: string;
}
