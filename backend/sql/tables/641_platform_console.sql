-- Who changed what, for good: a store that is gone keeps its name here.
create table private.platform_log (
  id bigint generated always as identity primary key,
  created_at timestamptz not null default clock_timestamp(),
  action text not null,
  store_id text not null,
  store_name text not null,
  -- Null where nobody was signed in.
  actor_account text,
  actor_email text,
  after_data jsonb
);

create index platform_log_time on private.platform_log (created_at, id);

create index platform_log_store on private.platform_log (store_id, created_at, id);

-- Businesses that are kept apart in the directory, under "Otros".
create table private.other_businesses (tenant_id text primary key references public.tenants (id));
