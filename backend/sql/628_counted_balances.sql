-- Every device works out anew what customers owe, also those of other stores. Where its manager may change nothing,
-- that is no fault of his: the stored balance stays, and the store's own tills put it right.

-- The fields of an existing record that this caller can't change: the stored values stay.
create or replace function private.protected_fields(p_tenant_id text, p_entity text) returns text[]
language plpgsql stable as $$
begin
  return case
    when p_entity = 'tenants' then
      case when private.caller_is_platform_owner() then '{sunatBillingMode,sunatEnvironment}'::text[] else
        '{activeModules,isSandbox,igvSchedule,sunatBillingMode,sunatEnvironment,parentTenantId,taxId}'::text[] end
      || case when private.is_caller_admin(p_tenant_id) then '{}'::text[]
        else private.administrators_settings() end
    when p_entity = 'approvalRequests' and not private.is_caller_admin(p_tenant_id) then
      '{decidedById,decidedByName,decidedAt,decisionNote}'::text[]
    when p_entity = 'customers' and private.is_out_of_reach((p_tenant_id, p_entity, null, null, null, null)::public.sync_records)
      then '{currentBalance}'::text[]
    else '{}'::text[]
  end;
end $$;
