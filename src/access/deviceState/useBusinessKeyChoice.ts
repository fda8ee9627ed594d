import { useEffect, useEffectEvent } from "react";
import { chainRootId } from "#admin/stores/storeScopeRules";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";

interface BusinessKeyChoice {
  readonly isSignedIn: boolean;
  readonly currentStoreId: TenantId | null;
  readonly stores: readonly Tenant[];
  /** It is known who was signed in when the page was opened. */
  readonly isReady: boolean;
  readonly selectBusiness: (businessId: TenantId | null) => Promise<void>;
}

/** Lets the device speak with the identity that it has in the business somebody works for; else as it waits for people. */
export function useBusinessKeyChoice(props: BusinessKeyChoice): TenantId | null {
  const { isSignedIn, currentStoreId, stores, isReady } = props;
  const isKnown = stores.some((store) => store.id === currentStoreId);
  const businessId =
    isSignedIn && isKnown && currentStoreId ? chainRootId(currentStoreId, stores) : null;
  const canChoose = isReady && (!isSignedIn || isKnown);

  const select = useEffectEvent((chosen: TenantId | null) => {
    props.selectBusiness(chosen).catch((error: unknown) => {
      console.error("[equipo] no se pudo elegir la llave del negocio", error);
    });
  });
  useEffect(() => {
    if (canChoose) select(businessId);
  }, [canChoose, businessId]);

  return businessId;
}
