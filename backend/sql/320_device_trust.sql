-- A manager enters his business from a device that is none of its own.

create type private.trust_status as (status text);

create function private.trust_calling_device() returns void
language sql volatile as $$
  insert into private.trusted_devices (account_id, device_digest, trusted_until)
  values (private.require_account(), private.require_device_digest(), now() + interval '30 days')
  on conflict (account_id, device_digest) do update set trusted_until = excluded.trusted_until
$$;

create function public.begin_admin_device_trust() returns setof private.trust_status
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.require_account();
  perform private.require_device_digest();
  return next row (case when private.is_caller_trusted() then 'TRUSTED' else 'CODE_REQUIRED' end);
end $$;

-- Only whoever has just typed in a code from his e-mail makes a device trusted.
create function public.confirm_admin_device_trust() returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.require_account();
  if not exists (
      select from jsonb_array_elements(private.claims() -> 'amr') proof
      where proof ->> 'method' = 'otp'
        and to_timestamp((proof ->> 'timestamp')::float8) > now() - interval '15 minutes') then
    raise exception 'Escriba primero el código que llegó a su correo.';
  end if;
  perform private.trust_calling_device();
end $$;

-- Names the business that the account enters: the device's own, else the one in which it has the most
-- to say. From now on this sign-in reads and writes there, for a working day at most.
create function public.start_remote_admin_session() returns table (tenant_id text)
language plpgsql volatile security definer set search_path = '' as $$
declare
  business text;
begin
  perform private.require_account();
  if not private.is_caller_trusted() then
    raise exception 'Confirme primero este equipo con el código que llega a su correo.';
  end if;
  select m.tenant_id into business
  from public.tenant_members m join public.tenants s on s.id = m.tenant_id
  where m.account_id = private.caller_account() and s.closed_at is null
  order by m.tenant_id = private.business_root((private.caller_device()).tenant_id) desc nulls last,
    private.manager_rank(m.role) desc, m.created_at desc
  limit 1;
  if business is null then
    raise exception 'Solo un administrador del negocio puede entrar en este equipo.';
  end if;
  delete from private.remote_admin_sessions where expires_at < now();
  insert into private.remote_admin_sessions as r (session_id, account_id, tenant_id, expires_at)
  values (private.claims() ->> 'session_id', private.caller_account(), business,
    now() + interval '24 hours')
  on conflict (session_id) do update
    set tenant_id = excluded.tenant_id, expires_at = excluded.expires_at;
  return query select business;
end $$;
