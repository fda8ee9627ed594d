-- Who is meant by an e-mail address that several businesses know. Anybody can write any address into
-- his own staff records, so each business has a small share of the answer, and the oldest comes first:
-- by the server's clock, for the times in the records are their writer's to choose.

drop index public.sync_records_staff;
create index sync_records_staff on public.sync_records (lower(data ->> 'email'), tenant_id)
  where entity = 'users' and deleted_at is null;

-- Steps from store to store, so that thousands of records in one cost the others nothing.
create or replace function private.staff_by_email(p_email text) returns setof jsonb
language sql stable as $$
  with recursive stores as (
    (select tenant_id from public.sync_records
      where entity = 'users' and deleted_at is null and lower(data ->> 'email') = lower(btrim(p_email))
      order by tenant_id limit 1)
    union all
    select (select r.tenant_id from public.sync_records r
      where r.entity = 'users' and r.deleted_at is null
        and lower(r.data ->> 'email') = lower(btrim(p_email)) and r.tenant_id > stores.tenant_id
      order by r.tenant_id limit 1)
    from stores where stores.tenant_id is not null
  ), people as (
    select person.data || jsonb_build_object('tenantId', store.id) as data, main.id as business,
      main.created_at as since, row_number() over (
        partition by main.id order by person.data ->> 'createdAt' nulls first, person.id) as place
    from stores
    join public.tenants store on store.id = stores.tenant_id and store.closed_at is null
    join public.tenants main on main.id = coalesce(store.parent_tenant_id, store.id)
    cross join lateral (
      select r.id, r.data from public.sync_records r
      where r.tenant_id = store.id and r.entity = 'users' and r.deleted_at is null
        and lower(r.data ->> 'email') = lower(btrim(p_email))
      limit 2) person
  )
  select data from people where place <= 2 order by since, business, place
$$;

-- Everybody with the address in these stores, the oldest first.
create function private.staff_of_stores(p_email text, p_stores text[]) returns setof jsonb
language sql stable as $$
  select r.data || jsonb_build_object('tenantId', r.tenant_id)
  from public.sync_records r
  where r.tenant_id = any (p_stores) and r.entity = 'users' and r.deleted_at is null
    and lower(r.data ->> 'email') = lower(btrim(p_email))
  order by r.data ->> 'createdAt' nulls first, r.id
$$;

-- Somebody who is signed in here asks that this device may work as a till.
create or replace function public.request_device_access(
  p_email text, p_device_name text, p_nonce text, p_device_info jsonb default '{}'
) returns setof private.access_ticket
language plpgsql volatile security definer set search_path = '' as $$
declare
  person jsonb;
begin
  select p into person from private.staff_of_stores(p_email, array(
    select private.caller_known_stores() union select private.caller_managed_stores())) p
  limit 1;
  if person is null then
    raise exception 'Ese correo no es de una persona de este negocio.';
  end if;
  return next private.request_access(person, p_device_name, p_nonce, p_device_info);
end $$;

-- Makes the signed-in account a manager of a store: as a member for the server, and as a person of the
-- staff, by whose record the devices know him.
create or replace function private.add_manager(p_tenant_id text, p_role text, p_name text) returns void
language plpgsql as $$
declare
  business text := private.business_root(p_tenant_id);
  email text := private.caller_email();
  person_id text := gen_random_uuid()::text;
begin
  if not exists (
      select from private.staff_of_stores(email, array(
        select id from public.tenants
        where coalesce(parent_tenant_id, id) = business and closed_at is null)) p
      where p ->> 'role' = p_role) then
    perform private.put_record(p_tenant_id, 'users', person_id, jsonb_build_object(
      'id', person_id, 'tenantId', p_tenant_id, 'name', p_name, 'email', email, 'role', p_role,
      'createdAt', private.iso_time(now()), 'updatedAt', private.iso_time(now())));
  end if;
  insert into public.tenant_members as m (tenant_id, account_id, email, role)
  values (business, private.caller_account(), email, p_role)
  on conflict (tenant_id, account_id) do update set role = excluded.role
    where private.manager_rank(m.role) < private.manager_rank(excluded.role);
end $$;
