drop index public.sync_records_staff;

create index sync_records_staff on public.sync_records (lower(data ->> 'email'), tenant_id)
  where entity = 'users' and deleted_at is null;
