-- Registers a store that was made on a device. Asking again for the same store changes nothing. A branch is on trial
-- like its main store, whatever the device says.
create or replace function public.register_store(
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
      coalesce(p_trade_name, ''), nullif(p_tax_id, ''), coalesce(
        (select is_sandbox from public.tenants where id = p_parent_tenant_id), p_is_sandbox, false));
  elsif known.parent_tenant_id is distinct from p_parent_tenant_id
      or not private.is_caller_admin(p_tenant_id) then
    raise exception 'Esta tienda pertenece a otro negocio.';
  elsif known.closed_at is not null then
    raise exception 'Esta tienda fue cerrada y no se puede registrar otra vez.';
  end if;
end $$;
