-- How far a manager's account reaches: an area manager or a supervisor changes what belongs to his stores.

-- Lies at the main store and belongs to every store of the business.
create function private.is_shared_record(p_stored public.sync_records) returns boolean
language sql stable as $$
  select p_stored.entity in ('storeTransfers', 'suppliers', 'supplierProductAliases', 'purchaseOrders',
      'physicalInventorySessions')
    and p_stored.tenant_id = private.business_root(p_stored.tenant_id)
$$;

-- A till where no manager's account is signed in passes on what was done there, for whichever store.
create function private.is_out_of_reach(p_stored public.sync_records) returns boolean
language plpgsql stable as $$
begin
  return private.caller_account() is not null and private.caller_role(p_stored.tenant_id) is not null
    and not private.is_shared_record(p_stored)
    and not private.caller_manages_store(p_stored.tenant_id);
end $$;

-- Refuses a change that the caller may not make. A till where no manager's account is signed in gives nobody another
-- password. A goal is changed, moved and deleted by who may set it where it stands.
create or replace function private.check_change(
  p_stored public.sync_records, p_before jsonb, p_after jsonb
) returns void language plpgsql stable as $$
begin
  if p_stored.entity = 'users' then
    perform private.check_staff_change(p_stored.tenant_id,
      case when p_stored.deleted_at is null then p_before end, p_after);
    if p_before is not null and p_after is not null and private.has_other_password(p_before, p_after)
        and not private.is_weak_hash(p_before) and private.caller_role(p_stored.tenant_id) is null then
      raise exception 'La nueva contraseña espera a que un administrador entre en este equipo.';
    end if;
  elsif p_stored.entity = 'salesGoals' then
    perform private.check_goal(p_stored.tenant_id, goal)
    from unnest(array[p_before, p_after]) as goal where goal is not null;
  elsif private.is_out_of_reach(p_stored) then
    raise exception 'Este cambio es de una tienda que usted no administra. Espera a que un administrador entre en este equipo.';
  end if;
end $$;

-- The record of a store that is seen for the first time. Where it belongs was settled when it was registered. What the
-- platform decides about a business holds for its new branch, too, whatever the device says.
create or replace function private.first_store_record(p_store jsonb) returns jsonb
language plpgsql stable as $$
declare
  decided text[] := '{activeModules,isSandbox,igvSchedule}';
  parent text := (select parent_tenant_id from public.tenants where id = p_store ->> 'id');
begin
  p_store := p_store - 'sunatBillingMode';
  if coalesce(p_store ->> 'parentTenantId', '') <> coalesce(parent, '') then
    p_store := p_store || jsonb_build_object('parentTenantId', parent);
  end if;
  return case when private.caller_is_platform_owner() then p_store else
    private.with_fields_of(p_store, (private.find_record(parent, 'tenants', parent)).data, decided) end;
end $$;
