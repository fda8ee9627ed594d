-- How often each business has asked the language model on a day.
create table private.model_calls (
  day date not null,
  business_id text not null,
  calls integer not null,
  primary key (day, business_id)
);

-- What of each store weighs most on the disk, in bytes. The photos of products are added up where they lie.
create table private.store_sizes (
  tenant_id text primary key,
  -- Records and changes above 64 kB.
  records bigint not null default 0,
  -- Null until somebody has looked into their folder.
  repair_photos bigint
);

insert into private.store_sizes (tenant_id, records)
select tenant_id, sum(bytes) from (
  select tenant_id, pg_column_size(data) from public.sync_records
  union all select tenant_id, pg_column_size(was) + pg_column_size(sent) from private.record_changes
) pieces (tenant_id, bytes)
where bytes > 65536
group by tenant_id;

-- Finds the event that took a photo off a repair.
create index sync_records_removed_photos on public.sync_records (tenant_id, (data #>> '{payload,photoId}'))
  where entity = 'serviceOrderEvents' and data #> '{payload,removed}' = 'true';
