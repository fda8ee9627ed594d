create schema private;

revoke all on schema private from public;

grant usage on schema private to anon, authenticated;

-- Stores. A branch names the main store of its business in parent_tenant_id.
create table public.tenants (
  id text primary key,
  parent_tenant_id text references public.tenants (id),
  business_name text not null default '',
  trade_name text not null default '',
  tax_id text,
  address text,
  city text,
  phone text,
  ticket_slogan text,
  ticket_footer text,
  paper_width text not null default '80mm',
  business_type text,
  is_branch boolean not null generated always as (parent_tenant_id is not null) stored,
  is_sandbox boolean not null default false,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  -- A closed store keeps its row, so that its id is never registered again.
  closed_at timestamptz
);

create index tenants_parent on public.tenants (parent_tenant_id);

-- Devices that were registered. The secret itself is never stored.
create table public.terminals (
  id text primary key,
  tenant_id text references public.tenants (id),
  store_id text generated always as (tenant_id) stored,
  fingerprint text not null generated always as (
    'TERM-' || upper(substr(replace(id, '-', ''), 1, 4) || '-' || substr(replace(id, '-', ''), 5, 4)
      || '-' || substr(replace(id, '-', ''), 9, 4))
  ) stored,
  device_name text not null default '',
  status text not null default 'PENDING'
    check (status in ('PENDING', 'APPROVED', 'SUSPENDED', 'REVOKED')),
  device_class text not null default 'POS' check (device_class in ('POS', 'WAITER')),
  waiter_user_id text,
  -- Chooses the letters of the till's documents: unique among the tills of a business, kept for life.
  series_slot integer check (series_slot > 0),
  registered_at timestamptz not null default now(),
  approved_at timestamptz,
  approved_by text,
  last_seen_at timestamptz,
  requested_by text,
  requested_at timestamptz,
  os_info text,
  browser_info text,
  hardware_summary text,
  platform text not null default 'WEB' check (platform in ('WEB', 'DESKTOP', 'ANDROID')),
  notes text,
  -- private.device_digest(id, secret)
  secret_digest bytea not null,
  -- A deleted device keeps its row (REVOKED and hidden), so that the till learns that it was deleted.
  removed_at timestamptz
);

create index terminals_tenant on public.terminals (tenant_id);

-- Accounts that manage a business. tenant_id is the business's main store.
create table public.tenant_members (
  tenant_id text not null references public.tenants (id),
  account_id text not null,
  email text not null check (email = lower(email)),
  role text not null check (role in ('ADMIN', 'AREA_MANAGER', 'SUPERVISOR')),
  created_at timestamptz not null default now(),
  primary key (tenant_id, account_id)
);

create index tenant_members_account on public.tenant_members (account_id);

-- Every record that devices share, one row each. A deleted record keeps its row without data.
create table public.sync_records (
  tenant_id text not null references public.tenants (id),
  entity text not null,
  id text not null,
  data jsonb,
  updated_at timestamptz not null,
  deleted_at timestamptz,
  primary key (tenant_id, entity, id)
);

create index sync_records_pull on public.sync_records (tenant_id, updated_at, entity, id);

-- The time of the last write in each store. The row stays locked until the write is committed, so
-- that versions become visible in the order of their times.
create table private.store_clocks (
  tenant_id text primary key references public.tenants (id),
  last_write timestamptz not null
);

-- Accounts that run the platform itself. Only whoever runs the server fills this table.
create table private.platform_owners (email text primary key check (email = lower(email)));

-- Sign-ins through which a manager works in a business from a device that is none of its own.
-- One installation has an identity for each of its businesses, so the sign-in is what counts here.
create table private.remote_admin_sessions (
  session_id text primary key,
  account_id text not null,
  tenant_id text not null references public.tenants (id),
  expires_at timestamptz not null
);

-- Devices from which a manager's account may work without being asked for a code again.
create table private.trusted_devices (
  account_id text not null,
  device_digest bytea not null,
  trusted_until timestamptz not null,
  primary key (account_id, device_digest)
);

alter table public.tenants enable row level security;

alter table public.terminals enable row level security;

alter table public.tenant_members enable row level security;

alter table public.sync_records enable row level security;

-- A hosted instance grants everything on new tables: take it back and name what is meant.
revoke all on public.tenants, public.terminals, public.tenant_members, public.sync_records
  from anon, authenticated;

revoke all on all tables in schema private from anon, authenticated;

grant select on public.tenants, public.tenant_members, public.sync_records to anon, authenticated;

grant select (id, tenant_id, store_id, fingerprint, device_name, status, registered_at, approved_at,
  last_seen_at, os_info, browser_info, hardware_summary, approved_by, notes, requested_by,
  requested_at, platform, device_class, waiter_user_id, series_slot, removed_at)
  on public.terminals to anon, authenticated;
