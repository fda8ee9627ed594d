-- Stores come and go.

-- Registers a store that was made on a device. Asking again for the same store changes nothing.
create function public.register_store(
  p_tenant_id text,
  p_parent_tenant_id text,
  p_business_name text,
  p_trade_name text,
  p_tax_id text,
  p_is_sandbox boolean
) returns void language plpgsql volatile security definer set search_path = '' as $$
declare
  known public.tenants;
begin
  if not private.is_caller_trusted() then
    raise exception 'Entra con tu cuenta en este equipo para registrar la tienda.';
  end if;
  select * into known from public.tenants where id = p_tenant_id;

  if known.id is null then
    perform private.check_new_store(p_parent_tenant_id);
    insert into public.tenants
      (id, parent_tenant_id, business_name, trade_name, tax_id, is_sandbox)
    values (p_tenant_id, p_parent_tenant_id, coalesce(p_business_name, ''),
      coalesce(p_trade_name, ''), nullif(p_tax_id, ''), coalesce(p_is_sandbox, false));
  elsif known.parent_tenant_id is distinct from p_parent_tenant_id
      or not private.is_caller_admin(p_tenant_id) then
    raise exception 'Esta tienda pertenece a otro negocio.';
  elsif known.closed_at is not null then
    raise exception 'Esta tienda fue cerrada y no se puede registrar otra vez.';
  end if;
end $$;

create function private.check_new_store(p_parent_tenant_id text) returns void
language plpgsql stable as $$
begin
  if p_parent_tenant_id is null then
    if not private.caller_is_platform_owner() then
      raise exception 'Solo la plataforma registra negocios nuevos.';
    end if;
  elsif not private.is_caller_admin(p_parent_tenant_id) then
    raise exception 'Solo un administrador del negocio puede agregarle tiendas.';
  elsif not exists (
      select from public.tenants
      where id = p_parent_tenant_id and parent_tenant_id is null and closed_at is null) then
    raise exception 'La tienda principal no existe o está cerrada.';
  end if;
end $$;

-- A store with its branches.
create function private.store_with_branches(p_tenant_id text) returns setof public.tenants
language sql stable as $$
  select * from public.tenants where id = p_tenant_id or parent_tenant_id = p_tenant_id
$$;

create function public.close_store(p_tenant_id text) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not (private.caller_is_platform_owner() and private.is_caller_trusted()) then
    raise exception 'Solo la plataforma puede cerrar una tienda.';
  end if;
  update public.tenants set closed_at = now()
  where closed_at is null and id in (select id from private.store_with_branches(p_tenant_id));
end $$;

-- Closes a trial store and forgets what it held.
create function public.delete_sandbox_store(p_tenant_id text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  stores text[] := array(select id from private.store_with_branches(p_tenant_id));
begin
  if exists (select from public.tenants where id = any (stores) and not is_sandbox) then
    raise exception 'Solo se borran tiendas de prueba. Esta se puede cerrar.';
  end if;
  perform public.close_store(p_tenant_id);
  delete from public.sync_records where tenant_id = any (stores);
  delete from private.record_changes where tenant_id = any (stores);
  delete from private.deleted_records where tenant_id = any (stores);
  delete from private.stock_moves where tenant_id = any (stores);
end $$;

-- Writes what the server decides about a store into its record, from which every device learns it.
create function private.patch_store(p_tenant_id text, p_patch jsonb) returns void
language plpgsql as $$
declare
  stored public.sync_records;
begin
  -- Nobody pushes the record while it is read and written.
  perform private.next_write_time(p_tenant_id);
  stored := private.find_record(p_tenant_id, 'tenants', p_tenant_id);
  if stored.updated_at is not null and not stored.data @> p_patch then
    perform private.put_record(p_tenant_id, 'tenants', p_tenant_id, stored.data || p_patch);
    perform private.follow_store_record(stored.data || p_patch);
  end if;
end $$;

-- Answers the number as it is stored.
create function public.platform_set_tenant_tax_id(p_tenant_id text, p_ruc text) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  ruc text := btrim(p_ruc);
begin
  if not private.is_caller_admin(p_tenant_id) then
    raise exception 'Solo un administrador del negocio puede cambiar el RUC.';
  elsif ruc is null or ruc !~ '^[0-9]{11}$' then
    raise exception 'El RUC debe tener 11 dígitos.';
  end if;
  perform private.patch_store(p_tenant_id, jsonb_build_object('taxId', ruc));
  update public.tenants set tax_id = ruc where id = p_tenant_id;
  return ruc;
end $$;
