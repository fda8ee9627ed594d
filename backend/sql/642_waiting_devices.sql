-- Whoever runs the platform sees devices that ask for access among the others, under the id of their request, and
-- answers there. The device itself is registered only once it fetches its yes.

create function public.platform_waiting_devices() returns table (
  id text, tenant_id text, store_id text, fingerprint text, device_name text, status text, registered_at timestamptz,
  requested_by text, requested_at timestamptz, os_info text, browser_info text, hardware_summary text, platform text,
  device_class text
) language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.require_platform_owner();
  return query
    select r.id, r.tenant_id, r.tenant_id,
      'TERM-' || upper(substr(digits, 1, 4) || '-' || substr(digits, 5, 4) || '-' || substr(digits, 9, 4)),
      r.device_name, 'PENDING', r.requested_at,
      (select person.data ->> 'name' from public.sync_records person
        where person.tenant_id = r.tenant_id and person.entity = 'users' and person.id = r.requester_id),
      r.requested_at, left(r.device_info ->> 'osInfo', 80), left(r.device_info ->> 'browserInfo', 80),
      left(r.device_info ->> 'hardwareSummary', 80), r.device_info ->> 'platform',
      case r.requester_role when 'WAITER' then 'WAITER' else 'POS' end
    from private.access_requests r, replace(r.device_id, '-', '') digits
    where r.status = 'PENDING' and r.expires_at > now()
    order by r.requested_at desc;
end $$;

alter function public.approve_device(text, text, text) set schema private;

create function public.approve_device(p_terminal_id text, p_device_name text, p_tenant_id text)
returns void language plpgsql volatile security definer set search_path = '' as $$
declare
  request private.access_requests;
begin
  select * into request from private.access_requests where id = p_terminal_id;
  if request.id is null then
    perform private.approve_device(p_terminal_id, p_device_name, p_tenant_id);
    return;
  end if;
  perform public.decide_device_access(request.id, true);
  if private.business_root(request.tenant_id) is distinct from private.business_root(p_tenant_id) then
    raise exception 'Quien pide el acceso trabaja en otro negocio. Apruebe el equipo ahí, y muévalo después.';
  end if;
  update private.access_requests
  set tenant_id = p_tenant_id, device_name = private.clean_device_name(p_device_name)
  where id = request.id;
end $$;

alter function public.set_device_status(text, text) set schema private;

create function public.set_device_status(p_terminal_id text, p_status text) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if p_status = 'REVOKED' and exists (select from private.access_requests where id = p_terminal_id) then
    perform public.decide_device_access(p_terminal_id, false);
  else
    perform private.set_device_status(p_terminal_id, p_status);
  end if;
end $$;
