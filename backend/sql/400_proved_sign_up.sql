-- Whoever creates a business has shown whose the address is. A password alone may be a stranger's.

create function private.require_proved_address() returns void
language plpgsql stable as $$
begin
  perform private.require_account();
  if not private.is_caller_trusted() and not exists (
      select from jsonb_array_elements(private.claims() -> 'amr') proof
      where proof ->> 'method' in ('otp', 'email/signup', 'oauth')) then
    raise exception 'Salga y vuelva a entrar: le enviaremos un código a su correo.';
  end if;
end $$;

alter function public.register_trial_business(text, text, text, text, text) set schema private;

create function public.register_trial_business(
  p_first_name text, p_last_name text, p_phone text, p_company text, p_business_type text
) returns jsonb language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.require_proved_address();
  return private.register_trial_business(
    p_first_name, p_last_name, p_phone, p_company, p_business_type);
end $$;

-- The device on which somebody has just signed up needs no second code: there is nothing to protect in
-- the new business yet. An account that manages another one proves itself like everybody else.
create or replace function public.trust_device_after_signup() returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform private.require_proved_address();
  if private.is_caller_trusted() then
    return;
  elsif not exists (
      select from private.sign_ups u
      where u.account_id = private.require_account()
        and u.registered_at > now() - interval '30 minutes'
        and not exists (
          select from public.tenant_members m
          where m.account_id = u.account_id and m.tenant_id <> u.tenant_id)) then
    raise exception 'El registro terminó hace rato. Entre con su correo y contraseña.';
  end if;
  perform private.trust_calling_device();
end $$;
