-- Waiters who were dismissed went on working from their own phones.
update public.terminals t set status = 'REVOKED', waiter_user_id = null
where t.removed_at is null and exists (
  select from public.sync_records r
  where r.tenant_id = t.tenant_id and r.entity = 'users' and r.id = t.waiter_user_id and r.deleted_at is not null);

-- The others' phones hold the hashes of all waiters. They fetch these records once more, and get them without.
update public.sync_records r set updated_at = clock_timestamp()
where r.entity = 'users' and r.data ->> 'role' = 'WAITER'
  and exists (select from public.terminals t where t.tenant_id = r.tenant_id and t.waiter_user_id is not null);
