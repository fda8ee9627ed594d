-- What a waiter's phone reads: a part of its own store's records, without costs and secrets. It never
-- reads the table of records itself.

create function private.as_waiter_sees(p_entity text, p_data jsonb) returns jsonb
language plpgsql immutable as $$
begin
  return case
    when p_entity = 'products' then p_data - '{costPrice,supplierId}'::text[]
    when p_entity = 'tenants' then p_data - 'voidCodeSecret'
    when p_entity = 'users' and p_data ->> 'role' is distinct from 'WAITER' then
      private.pick_fields(p_data, array['id', 'tenantId', 'name', 'email', 'role', 'allowedModules',
        'storeIds', 'avatarUrl', 'activeSession', 'createdAt', 'updatedAt'])
    else p_data
  end;
end $$;

create view private.waiter_records as
select tenant_id, entity, id, private.as_waiter_sees(entity, data) as data, updated_at, deleted_at
from public.sync_records
where entity in ('tenants', 'products', 'users', 'diningAreas', 'diningTables', 'floorDecor',
  'openOrders', 'orderLines', 'orderEvents', 'stations', 'modifierGroups', 'kitchenTickets',
  'soldOutItems', 'approvalRequests');

-- The phone asks for every store of the business; the others answer that they are empty. Anybody else
-- gets an error: an empty answer could pass for an empty shop.
create function private.is_own_waiter_store(p_tenant_id text) returns boolean
language plpgsql stable as $$
declare
  store text := private.waiter_store();
begin
  if store is null then
    raise exception 'Este equipo no está aprobado como equipo de mesero.';
  end if;
  return p_tenant_id = store;
end $$;

-- With "p_since" in the order of the changes, else in the order of the ids: so a record that changes
-- between two pages hides no other.
create function public.waiter_sync_page(
  p_tenant_id text,
  p_since text default null,
  p_entity text default null,
  p_ids text[] default null,
  p_offset integer default 0,
  p_limit integer default 1000
) returns setof public.sync_records language plpgsql stable security definer set search_path = ''
-- Each page comes in order from the index; without statistics all that follows would be sorted first.
set enable_bitmapscan = off as $$
begin
  if not private.is_own_waiter_store(p_tenant_id) then
    return;
  elsif p_since is not null then
    return query
      select * from private.waiter_records
      where tenant_id = p_tenant_id and updated_at > p_since::timestamptz
        and (p_entity is null or entity = p_entity) and (p_ids is null or id = any (p_ids))
      order by updated_at, entity, id offset p_offset limit p_limit;
  else
    return query
      select * from private.waiter_records
      where tenant_id = p_tenant_id
        and (p_entity is null or entity = p_entity) and (p_ids is null or id = any (p_ids))
      order by entity, id offset p_offset limit p_limit;
  end if;
end $$;

-- How many live records of an entity waiter_sync_page gives.
create function public.waiter_sync_count(p_tenant_id text, p_entity text) returns bigint
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when private.is_own_waiter_store(p_tenant_id) then (
    select count(*) from private.waiter_records
    where tenant_id = p_tenant_id and entity = p_entity and deleted_at is null) else 0 end;
end $$;
