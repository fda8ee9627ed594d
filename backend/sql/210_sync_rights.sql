-- What a caller may change by pushing records. Nobody gains a right through a record that he wrote
-- himself: an account's role comes from tenant_members, the platform's owners from the server.

create function private.manager_rank(p_role text) returns integer
language sql immutable as $$
  select case p_role when 'SUPERADMIN' then 5 when 'ADMIN' then 4 when 'AREA_MANAGER' then 3
    when 'SUPERVISOR' then 2 else 1 end
$$;

create function private.is_admin_role(p_role text) returns boolean
language sql immutable as $$
  select coalesce(p_role in ('ADMIN', 'SUPERADMIN'), false)
$$;

create function private.is_caller_admin(p_tenant_id text) returns boolean
language plpgsql stable as $$
begin
  return private.is_admin_role(private.caller_role(p_tenant_id)) and private.is_caller_trusted();
end $$;

-- What of a pushed record is never kept, and what is always true of it once it is here.
create function private.clean_data(p_entity text, p_data jsonb) returns jsonb
language sql immutable as $$
  select case
    when p_entity = 'sales' then p_data || '{"isOfflineSynced": true}'
    when p_entity = 'users' and private.manager_rank(p_data ->> 'role') > 1
      then p_data - '{password,pin,pinHash,pinSalt,passwordHash,salt}'::text[]
    when p_entity = 'users' then p_data - '{password,pin,pinHash,pinSalt}'::text[]
    else p_data
  end
$$;

-- The fields of an existing record that this caller can't change: the stored values stay.
create function private.protected_fields(p_tenant_id text, p_entity text) returns text[]
language plpgsql stable as $$
begin
  return (
    select case
      when p_entity = 'tenants' and not private.caller_is_platform_owner() then
        '{activeModules,isSandbox,igvSchedule,sunatBillingMode,parentTenantId,taxId}'::text[]
      when p_entity = 'approvalRequests'
        and not private.is_caller_admin(p_tenant_id) then
        '{decidedById,decidedByName,decidedAt,decisionNote}'::text[]
      else '{}'
    end);
end $$;

-- Requests for access are the server's own records: decide_device_access answers them. Of the others
-- an administrator decides, from the account signed in; any till may use what was approved.
create function private.may_set_request_status(p_tenant_id text, p_stored jsonb, p_sent jsonb)
returns boolean language sql stable as $$
  select case
    when p_sent ->> 'status' = coalesce(p_stored ->> 'status', 'PENDING') then true
    when 'DEVICE_ACCESS' in (p_stored ->> 'action', p_sent ->> 'action') then false
    when p_stored ->> 'status' = 'APPROVED' and p_sent ->> 'status' in ('APPLIED', 'FAILED') then true
    else private.is_caller_admin(p_tenant_id)
  end
$$;

create function private.as_undecided(p_request jsonb) returns jsonb
language sql immutable as $$
  select (p_request
    - '{decidedById,decidedByName,decidedAt,decisionNote,appliedAt,applyError}'::text[])
    || '{"status": "PENDING"}'
$$;

----------------------------------------------------------------------------------- staff and goals

-- The signed-in manager's own staff records in the business of a store: one in each of his stores.
create function private.caller_staff_records(p_tenant_id text) returns setof jsonb
language sql stable as $$
  select r.data from public.tenants s
  join public.sync_records r on r.tenant_id = s.id and r.entity = 'users' and r.deleted_at is null
  where coalesce(s.parent_tenant_id, s.id) = private.business_root(p_tenant_id)
    and lower(r.data ->> 'email') = private.caller_email()
    and r.data ->> 'role' = private.caller_role(p_tenant_id)
$$;

create function private.caller_manages_store(p_store_id text) returns boolean
language sql stable as $$
  select private.is_admin_role(private.caller_role(p_store_id)) or exists (
    select from private.caller_staff_records(p_store_id) as own
    where own ->> 'tenantId' = p_store_id
      or (own ->> 'role' = 'AREA_MANAGER' and own -> 'storeIds' ? p_store_id))
$$;

create function private.text_list(p_list jsonb) returns text[]
language sql immutable as $$
  select coalesce(array_agg(distinct value order by value), '{}')
  from jsonb_array_elements_text(
    case when jsonb_typeof(p_list) = 'array' then p_list else '[]' end) as value
$$;

-- What a staff record lets its person do, in a form that can be compared.
create function private.staff_rights(p_user jsonb) returns jsonb
language sql immutable as $$
  select jsonb_build_object('role', p_user -> 'role', 'email', lower(p_user ->> 'email'),
    'modules', private.text_list(p_user -> 'allowedModules'),
    'stores', private.text_list(p_user -> 'storeIds'))
$$;

-- Refuses a change of the staff that the caller may not make. "p_before" is null for a new person,
-- "p_after" for a deleted one. The application explains the code at the start of the sentence.
create function private.check_staff_change(p_tenant_id text, p_before jsonb, p_after jsonb)
returns void language plpgsql stable as $$
declare
  actor_role text := private.caller_role(p_tenant_id);
  actor_rank integer := private.manager_rank(actor_role);
  is_self boolean := p_before is not null and lower(p_before ->> 'email') = private.caller_email();
  rank_touched integer := greatest(
    private.manager_rank(p_before ->> 'role'), private.manager_rank(p_after ->> 'role'));
  before jsonb := private.staff_rights(coalesce(p_before, '{}'));
  after jsonb := private.staff_rights(coalesce(p_after, '{}'));
  new_modules text[] := private.text_list((after -> 'modules') - private.text_list(before -> 'modules'));
  new_stores text[] := private.text_list((after -> 'stores') - private.text_list(before -> 'stores'));
begin
  if actor_role = 'SUPERADMIN' then
    return;
  elsif rank_touched = 5 then
    raise exception 'USER_RANK: solo la plataforma administra a sus propios usuarios.';
  elsif actor_role is null then
    -- A till where no manager's account is signed in passes on sessions, renewed hashes and PINs.
    if p_before is null or p_after is null or before <> after then
      raise exception 'Este cambio de personal espera a que un administrador entre en este equipo.';
    end if;
  elsif is_self and (p_after is null or before -> 'role' <> after -> 'role'
      or before -> 'modules' <> after -> 'modules') then
    raise exception 'USER_SELF: no puedes cambiarte el rol ni los permisos a ti mismo.';
  elsif actor_role = 'ADMIN' then
    return;
  elsif not is_self and rank_touched >= actor_rank then
    raise exception 'USER_RANK: solo puedes administrar a personas de un rango menor al tuyo.';
  elsif not is_self and not private.caller_manages_store(p_tenant_id) then
    raise exception 'USER_STORE: esa persona es de una tienda que no administras.';
  elsif exists (
      select from unnest(new_stores) as store where not private.caller_manages_store(store)) then
    raise exception 'USER_STORES: no puedes asignar tiendas que tú no administras.';
  elsif not new_modules <@ array(
      select unnest(private.text_list(own -> 'allowedModules'))
      from private.caller_staff_records(p_tenant_id) as own) then
    raise exception 'USER_MODULES: no puedes dar permisos que tú no tienes.';
  end if;
end $$;

-- A till where no account is signed in sets goals for its own store only.
create function private.check_goal(p_tenant_id text, p_goal jsonb) returns void
language plpgsql stable as $$
declare
  store text := coalesce(p_goal ->> 'storeId', p_tenant_id);
  may_set boolean := case when private.caller_role(p_tenant_id) is null
    then store = (private.caller_device()).tenant_id else private.caller_manages_store(store) end;
begin
  if not coalesce(may_set, false) then
    raise exception 'GOAL_STORE: solo puedes poner metas en las tiendas que administras.';
  end if;
end $$;

-- An account keeps the highest role that the staff records with its address give it in the business,
-- and none once the last of them is gone. Nobody becomes a member here: that takes an invitation.
create function private.follow_staff(p_tenant_id text, p_email text) returns void
language plpgsql as $$
declare
  root text := private.business_root(p_tenant_id);
  highest text := (
    select r.data ->> 'role' from public.tenants s
    join public.sync_records r on r.tenant_id = s.id and r.entity = 'users' and r.deleted_at is null
    where coalesce(s.parent_tenant_id, s.id) = root and s.closed_at is null
      and lower(r.data ->> 'email') = lower(p_email)
      and r.data ->> 'role' in ('ADMIN', 'AREA_MANAGER', 'SUPERVISOR')
    order by private.manager_rank(r.data ->> 'role') desc limit 1);
begin
  if highest is null then
    delete from public.tenant_members where tenant_id = root and email = lower(p_email);
  else
    update public.tenant_members set role = highest
    where tenant_id = root and email = lower(p_email) and role <> highest;
  end if;
end $$;

------------------------------------------------------------------------------------------- stores

-- Keeps the list of stores in step with the stores' own records.
create function private.follow_store_record(p_store jsonb) returns void
language sql as $$
  update public.tenants set
    business_name = coalesce(p_store ->> 'businessName', ''),
    trade_name = coalesce(p_store ->> 'tradeName', ''),
    tax_id = nullif(p_store ->> 'taxId', ''),
    address = p_store ->> 'address',
    city = p_store ->> 'city',
    phone = p_store ->> 'phone',
    ticket_slogan = p_store ->> 'ticketSlogan',
    ticket_footer = p_store ->> 'ticketFooter',
    paper_width = case when p_store ->> 'paperWidth' = '58mm' then '58mm' else '80mm' end,
    business_type = p_store ->> 'businessType',
    is_sandbox = case when p_store -> 'isSandbox' in ('true', 'false')
      then (p_store ->> 'isSandbox')::boolean else is_sandbox end,
    updated_at = now()
  where id = p_store ->> 'id'
$$;

-- The record of a store that is seen for the first time. Where it belongs was settled when it was
-- registered, and only the platform says how it bills.
create function private.first_store_record(p_store jsonb) returns jsonb
language sql stable as $$
  select (p_store - 'sunatBillingMode') || case
      when coalesce(p_store ->> 'parentTenantId', '') = coalesce(parent_tenant_id, '') then '{}'
      else jsonb_build_object('parentTenantId', parent_tenant_id)
    end
  from public.tenants where id = p_store ->> 'id'
$$;

------------------------------------------------------------------- rights and duties of all records

-- Refuses a change that the caller may not make. "p_before" is null for a new record, "p_after" for a
-- deleted one.
create function private.check_change(p_stored public.sync_records, p_before jsonb, p_after jsonb)
returns void language plpgsql stable as $$
begin
  if p_stored.entity = 'users' then
    perform private.check_staff_change(p_stored.tenant_id, p_before, p_after);
  elsif p_stored.entity = 'salesGoals' and p_after is not null then
    perform private.check_goal(p_stored.tenant_id, p_after);
  end if;
end $$;

-- Does what must follow a change that was stored.
create function private.follow_change(p_stored public.sync_records, p_before jsonb, p_after jsonb)
returns void language plpgsql as $$
begin
  if p_stored.entity = 'tenants' then
    perform private.follow_store_record(p_after);
  elsif p_stored.entity = 'users' and p_before is not null
      and private.staff_rights(p_before) is distinct from private.staff_rights(p_after) then
    perform private.follow_staff(p_stored.tenant_id, p_before ->> 'email');
    perform private.follow_staff(p_stored.tenant_id, p_after ->> 'email');
  end if;
end $$;
