-- What each device last told about itself, for the people who look after the shops.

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

create function private.reporting_device() returns text
language plpgsql stable as $$
declare
  device public.terminals := private.caller_device();
begin
  if device.status is distinct from 'APPROVED' then
    raise exception 'Este equipo no está aprobado.';
  end if;
  return device.id;
end $$;

create function public.report_sync_health(
  p_pending_sales integer,
  p_oldest_pending_sale_at timestamptz,
  p_pending_queue integer,
  p_sunat_pending integer,
  p_oldest_sunat_at timestamptz,
  p_last_push_at timestamptz,
  p_last_push_ms integer,
  p_last_error text,
  p_pending_changes integer
) returns boolean language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into private.device_health as h (terminal_id, reported_at, pending_sales,
    oldest_pending_sale_at, pending_queue, sunat_pending, oldest_sunat_at, last_push_at,
    last_push_ms, last_error, pending_changes, pending_changes_since)
  values (private.reporting_device(), now(), p_pending_sales, p_oldest_pending_sale_at,
    p_pending_queue, p_sunat_pending, p_oldest_sunat_at, p_last_push_at, p_last_push_ms,
    left(p_last_error, 200), p_pending_changes, case when p_pending_changes > 0 then now() end)
  on conflict (terminal_id) do update set
    reported_at = excluded.reported_at,
    pending_sales = excluded.pending_sales,
    oldest_pending_sale_at = excluded.oldest_pending_sale_at,
    pending_queue = excluded.pending_queue,
    sunat_pending = excluded.sunat_pending,
    oldest_sunat_at = excluded.oldest_sunat_at,
    last_push_at = excluded.last_push_at,
    last_push_ms = excluded.last_push_ms,
    last_error = excluded.last_error,
    pending_changes = excluded.pending_changes,
    pending_changes_since = case when excluded.pending_changes > 0
      then coalesce(h.pending_changes_since, excluded.pending_changes_since) end;
  return true;
end $$;

create function public.report_app_version(p_version text, p_platform text) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into private.device_health (terminal_id, app_version, app_platform)
  values (private.reporting_device(), p_version, p_platform)
  on conflict (terminal_id) do update
    set app_version = excluded.app_version, app_platform = excluded.app_platform;
  return true;
end $$;
