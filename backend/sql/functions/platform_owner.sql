-- Who runs the platform. The server names them at its start, and they work in a company of their own.

-- The company itself. An installation that has it already keeps it as it is.
create function private.keep_platform_company(p_tenant_id text) returns void
language plpgsql as $$
declare
  name text := 'Plataforma Zelto';
begin
  insert into public.tenants (id, business_name, trade_name, business_type)
  values (p_tenant_id, upper(name), name, 'GENERAL') on conflict do nothing;
  if found then
    perform private.put_record(p_tenant_id, 'tenants', p_tenant_id, jsonb_build_object(
      'id', p_tenant_id, 'businessName', upper(name), 'tradeName', name, 'taxId', '', 'address', '', 'city', '',
      'phone', '', 'paperWidth', '80mm', 'businessType', 'GENERAL', 'isBranch', false, 'isSandbox', false,
      'createdAt', private.iso_time(now()), 'updatedAt', private.iso_time(now())));
  end if;
  update private.settings set platform_company = p_tenant_id;
end $$;

-- The list as the server has it at its start. Answers the accounts of everybody who isn't on it any more. Whoever is
-- new proves his devices by a code, also those that he used before.
create function private.set_platform_owners(p_emails text[]) returns setof text
language plpgsql as $$
declare
  company text := (select platform_company from private.settings);
  former text[] := array(select email from private.platform_owners where email <> all (p_emails));
  added text[] := array(
    select email from unnest(p_emails) email where email not in (select email from private.platform_owners));
  person record;
begin
  delete from private.platform_owners where email = any (former);
  insert into private.platform_owners select distinct unnest(added);

  delete from private.trusted_devices t using auth.users u
  where u.id::text = t.account_id and lower(u.email) = any (former || added);
  delete from private.remote_admin_sessions s using auth.users u
  where u.id::text = s.account_id and lower(u.email) = any (former || added);

  delete from public.tenant_members where tenant_id = company and email = any (former);
  delete from private.tenant_invites where tenant_id = company and email = any (former);
  for person in
    select id from public.sync_records
    where tenant_id = company and entity = 'users' and deleted_at is null
      and lower(data ->> 'email') = any (former)
  loop
    perform private.put_record(company, 'users', person.id, null);
  end loop;
  return query select u.id::text from auth.users u where lower(u.email) = any (former);
end $$;

-- Makes an account that exists one of the platform's company: as a member for the server, and as a person of its staff,
-- by whose record the devices know her.
create function private.let_platform_owner_in(p_account_id text, p_email text) returns void
language plpgsql as $$
declare
  company text := (select platform_company from private.settings);
  own jsonb;
  person_id text;
begin
  insert into public.tenant_members as m (tenant_id, account_id, email, role)
  values (company, p_account_id, p_email, 'ADMIN')
  on conflict (tenant_id, account_id) do update set email = excluded.email;

  select data into own from public.sync_records
  where tenant_id = company and entity = 'users' and deleted_at is null and lower(data ->> 'email') = p_email
  order by data ->> 'role' = 'SUPERADMIN' desc limit 1;
  if own ->> 'role' is distinct from 'SUPERADMIN' then
    person_id := coalesce(own ->> 'id', gen_random_uuid()::text);
    perform private.put_record(company, 'users', person_id, jsonb_build_object(
        'name', split_part(p_email, '@', 1), 'createdAt', private.iso_time(now()))
      || coalesce(own, '{}') || jsonb_build_object('id', person_id, 'tenantId', company, 'email', p_email,
        'role', 'SUPERADMIN', 'updatedAt', private.iso_time(now())));
  end if;
end $$;
