-- With the record of a trial store that is deleted.
create function private.forget_store_secrets() returns trigger
language plpgsql as $$
begin
  delete from private.unlock_keys where tenant_id = old.tenant_id;
  delete from private.salon_topics where tenant_id = old.tenant_id;
  return null;
end $$;

-- Who may read what belongs to a store, and who works with it. The platform's owner looks into every business, and by
-- that right alone she changes nothing.
create function private.store_rights(p_store text, out may_read boolean, out may_work boolean)
language plpgsql stable as $$
begin
  may_read := coalesce(p_store in (select private.caller_stores()), false);
  may_work := may_read and (
    exists (
      select from private.caller_device() d
      where d.status = 'APPROVED' and d.device_class = 'POS'
        and private.business_root(d.tenant_id) = private.business_root(p_store))
    or exists (
      select from public.tenant_members
      where account_id = private.caller_account() and tenant_id = private.business_root(p_store)));
end $$;

create function private.is_closed_repair(p_entity text, p_data jsonb) returns boolean
language sql immutable as $$
  select p_entity = 'serviceOrders'
    and coalesce(p_data ->> 'status' in ('ENTREGADO', 'CANCELADO', 'ABANDONADO'), false)
$$;

create trigger forget_store_secrets after delete on public.sync_records
  for each row when (old.entity = 'tenants') execute function private.forget_store_secrets();
