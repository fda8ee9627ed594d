import { createContext, useContext } from "react";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";

/** Who works here, and for which store. */
export interface Session {
  readonly user: User;
  readonly storeId: TenantId;
  /** The record of that store; missing only while the business is still on its way to this device. */
  readonly store: Tenant | null;
  /** Every store on this device. */
  readonly stores: readonly Tenant[];
  /** The platform's owner looks into a business without changing it. */
  readonly isReadOnly: boolean;
}

export const SessionContext = createContext<Session | null>(null);

/** For everything that is shown only while somebody is signed in. */
export function useSession(): Session {
  const session = useContext(SessionContext);
  if (!session) throw new TypeError("Nobody is signed in here.");
  return session;
}
