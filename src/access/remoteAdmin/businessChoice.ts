import type { TenantId } from "#core/db/records/ids";
import { OpenQuestion } from "./openQuestion";

export interface ManagedBusiness {
  readonly tenantId: TenantId;
  readonly name: string;
}

/** A manager of several businesses says which one he enters while his sign-in waits for it. */
export const businessQuestion = new OpenQuestion<readonly ManagedBusiness[], TenantId>();
