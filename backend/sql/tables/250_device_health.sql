create table private.device_health (
  terminal_id text primary key references public.terminals (id) on delete cascade,
  reported_at timestamptz,
  pending_sales integer not null default 0,
  oldest_pending_sale_at timestamptz,
  pending_queue integer not null default 0,
  sunat_pending integer not null default 0,
  oldest_sunat_at timestamptz,
  last_push_at timestamptz,
  last_push_ms integer,
  last_error text,
  pending_changes integer not null default 0,
  -- Since when there have been pending changes without a break.
  pending_changes_since timestamptz,
  app_version text,
  app_platform text check (app_platform in ('WINDOWS', 'ANDROID', 'WEB'))
);
