-- push_sync_records: devices send their changed records here.

create type private.push_caller as (
  device_id text,
  stores text[],
  -- The store of a waiter's phone, which may push only what waiters write.
  waiter_store text
);

create table private.push_numbers (
  device_id text primary key,
  last_number bigint not null,
  handled_at timestamptz not null
);

-- Answers one row for each pushed row. A row that can't be stored never fails the others.
create function public.push_sync_records(p_rows jsonb) returns setof private.push_answer
language plpgsql volatile security definer set search_path = '' as $$
declare
  caller private.push_caller := private.identify_push_caller();
  pushed_at timestamptz;
  pushed jsonb;
begin
  perform private.accept_push_number(caller.device_id);
  pushed_at := private.reserve_write_times(caller, p_rows);
  for pushed in select value from jsonb_array_elements(p_rows) loop
    pushed_at := pushed_at + interval '1 microsecond';
    return next private.push_row(caller, pushed, pushed_at);
  end loop;
end $$;

create function private.identify_push_caller() returns private.push_caller
language plpgsql stable as $$
declare
  caller private.push_caller;
begin
  caller.device_id := coalesce(private.header('x-device-id'), private.caller_account());
  caller.stores := array(select private.caller_stores());
  caller.waiter_store := private.waiter_store();
  if caller.device_id is null or (caller.stores = '{}' and caller.waiter_store is null) then
    raise exception 'Este equipo no está autorizado para enviar datos.';
  end if;
  return caller;
end $$;

create function private.waiter_store() returns text
language sql stable as $$
  select s.id from private.caller_device() d join public.tenants s on s.id = d.tenant_id
  where d.status = 'APPROVED' and d.device_class = 'WAITER' and s.closed_at is null
$$;

-- A request can be overtaken by its own retry. The older one must not count any more.
create function private.accept_push_number(p_device_id text) returns void
language plpgsql as $$
declare
  number bigint := private.header('x-push-number');
begin
  if number is null then
    return;
  end if;
  insert into private.push_numbers as n values (p_device_id, number, clock_timestamp())
  on conflict (device_id) do update
    set last_number = excluded.last_number, handled_at = excluded.handled_at
    where n.last_number <= excluded.last_number
      or n.handled_at < clock_timestamp() - interval '10 minutes';
  if not found then
    raise exception 'Este envío llegó tarde: la nube ya recibió otro más nuevo de este equipo.';
  end if;
end $$;

-- Locks the stores that are pushed to and sets a time aside for each row. The stores are taken in the
-- order of their ids, so that two pushes never wait for each other.
create function private.reserve_write_times(p_caller private.push_caller, p_rows jsonb)
returns timestamptz language plpgsql as $$
declare
  stores text[] := array(
    select distinct value ->> 'tenant_id' as id from jsonb_array_elements(p_rows)
    where value ->> 'tenant_id' = any (p_caller.stores || p_caller.waiter_store) order by id);
  store text;
  latest timestamptz := clock_timestamp();
begin
  foreach store in array stores loop
    latest := greatest(latest, private.next_write_time(store));
  end loop;
  update private.store_clocks
  set last_write = latest + jsonb_array_length(p_rows) * interval '1 microsecond'
  where tenant_id = any (stores);
  return latest;
end $$;

create function private.push_row(
  p_caller private.push_caller, p_pushed jsonb, p_pushed_at timestamptz
) returns private.push_answer language plpgsql as $$
declare
  pushed private.pushed_row;
begin
  pushed := jsonb_populate_record(null::private.pushed_row, p_pushed);
  pushed.sender := p_caller.device_id;
  pushed.pushed_at := p_pushed_at;
  if not coalesce(pushed.tenant_id = any (p_caller.stores), false) then
    if p_caller.waiter_store is null then
      raise exception 'Este equipo no está autorizado para esa tienda.';
    elsif not private.is_waiters_work(p_caller.waiter_store, pushed) then
      return private.refuse_row(p_pushed, 'WAITER_SCOPE', null);
    end if;
  end if;
  perform private.check_envelope(pushed);
  return private.push_record(pushed);
exception
  -- The database's own trouble is no fault of the row: the device sends all of it again.
  when transaction_rollback or insufficient_resources then
    raise;
  when raise_exception then
    return private.refuse_row(p_pushed, 'ROW_ERROR', sqlerrm);
  when others then
    raise log 'Pushed row % of % not stored: %', p_pushed ->> 'id', p_pushed ->> 'entity', sqlerrm;
    return private.refuse_row(p_pushed, 'ROW_ERROR', 'La nube no pudo guardar este registro.');
end $$;

create function private.refuse_row(p_pushed jsonb, p_reason text, p_error text)
returns private.push_answer language sql immutable as $$
  select p_pushed ->> 'tenant_id', p_pushed ->> 'entity', p_pushed ->> 'id',
    null::jsonb, null::timestamptz, null::timestamptz, true, p_reason, p_error
$$;

create function private.is_waiters_work(p_store text, p_pushed private.pushed_row) returns boolean
language sql immutable as $$
  select coalesce(p_pushed.tenant_id = p_store and p_pushed.entity in (
    'diningTables', 'openOrders', 'orderLines', 'orderEvents', 'kitchenTickets', 'soldOutItems',
    'approvalRequests', 'sales', 'saleItems', 'cashShifts', 'cashMovements'), false)
$$;

create function private.check_envelope(p_pushed private.pushed_row) returns void
language plpgsql immutable as $$
begin
  if coalesce(p_pushed.id, '') = '' or p_pushed.entity is null or p_pushed.entity not in (
      'products', 'saleCancellations', 'sales', 'cashShifts', 'paymentMethodChanges', 'rawMaterials',
      'stockAdjustments', 'purchaseReceipts', 'cashMovements', 'recipes', 'productionRuns',
      'customers', 'customerPayments', 'storeTransfers', 'physicalInventorySessions', 'salesGoals',
      'users', 'approvalRequests', 'supplierProductAliases', 'suppliers', 'purchaseOrders',
      'stations', 'modifierGroups', 'diningAreas', 'diningTables', 'floorDecor', 'orderLines',
      'openOrders', 'orderEvents', 'kitchenTickets', 'soldOutItems', 'serviceOrders',
      'serviceOrderLines', 'serviceOrderEvents', 'saleItems', 'recipeIngredients', 'tenants') then
    raise exception 'La nube no guarda este tipo de registro.';
  elsif p_pushed.entity = 'tenants' and p_pushed.id <> p_pushed.tenant_id then
    raise exception 'La tienda del registro no coincide con su identificador.';
  elsif not coalesce(p_pushed.deleted, false) and (
      jsonb_typeof(p_pushed.data) is distinct from 'object'
      or p_pushed.data ->> 'id' is distinct from p_pushed.id
      or coalesce(p_pushed.data ->> 'tenantId', p_pushed.tenant_id) <> p_pushed.tenant_id) then
    raise exception 'El contenido del registro no corresponde a su tienda o identificador.';
  end if;
end $$;
