-- How the changes of several devices become one record.
--
-- Devices work offline and push whole records. What a device changed is what differs from the
-- version that it started from, and only that is laid over the record as it stands here. So one
-- person can change a price and another the name of the same product, in any order.

-- Fields that do not simply take what was sent last. The field '*' stands for the entity's others.
--   STATUS  The status only climbs its steps; of two devices that took the same step, the first
--           one counts. Every field with this rule belongs to the status and follows it whole.
--   TOTAL   A running total: takes the difference that the sender made.
--   STOCK   Moves by stock_deltas alone once it has a number.
create table private.merge_rules (
  entity text not null,
  field text not null,
  rule text not null check (rule in ('STATUS', 'TOTAL', 'STOCK')),
  -- Of the field 'status': the step of each status above the first.
  steps jsonb not null default '{}',
  primary key (entity, field)
);

insert into private.merge_rules (entity, field, rule, steps) values
  ('sales', 'status', 'STATUS', '{"CANCELLED": 1}'),
  ('sales', 'cancelledAt', 'STATUS', '{}'),
  ('sales', 'refundShiftId', 'STATUS', '{}'),
  ('approvalRequests', 'status', 'STATUS',
    '{"APPROVED": 1, "REJECTED": 1, "APPLIED": 2, "FAILED": 2}'),
  ('approvalRequests', '*', 'STATUS', '{}'),
  ('cashShifts', 'status', 'STATUS', '{"CLOSED": 1}'),
  ('cashShifts', '*', 'STATUS', '{}'),
  ('products', 'currentStock', 'STOCK', '{}'),
  ('rawMaterials', 'currentStock', 'STOCK', '{}');

insert into private.merge_rules (entity, field, rule)
select 'cashShifts', field, 'TOTAL'
from unnest(array['cashSales', 'yapeSales', 'cardSales', 'transferSales', 'creditSales',
  'cashSalesUSD', 'totalSales', 'salesCount', 'cashDeposits', 'cashWithdrawals',
  'cashDepositsUSD', 'cashWithdrawalsUSD', 'expectedCash', 'expectedCashUSD']) as field;

-- Every change of a record since it was first stored, kept for good: a device that comes back after
-- months still needs to be told apart from the version that it left with.
create table private.record_changes (
  tenant_id text not null,
  entity text not null,
  id text not null,
  -- The updated_at of the version that the change made.
  changed_at timestamptz not null,
  -- The device, or 'server'.
  sender text not null,
  fields text[] not null,
  -- The values of these fields before the change and as they were sent. A field that is missing here
  -- was missing in the record.
  was jsonb not null,
  sent jsonb not null,
  primary key (tenant_id, entity, id, changed_at)
);

-- The stock moves that were counted. A device repeats a move under the same op_id until it has its
-- answer, and may have sold more in the meantime.
create table private.stock_moves (
  tenant_id text not null,
  entity text not null,
  id text not null,
  op_id text not null,
  delta numeric not null,
  primary key (tenant_id, entity, id, op_id)
);

-- What a deleted record last held, for an edit that brings it back.
create table private.deleted_records (
  tenant_id text not null,
  entity text not null,
  id text not null,
  data jsonb not null,
  deleted_by text not null,
  primary key (tenant_id, entity, id)
);

----------------------------------------------------------------------------------- the merge itself

create function private.pick_fields(p_data jsonb, p_fields text[]) returns jsonb
language plpgsql immutable as $$
begin
  return (
    select coalesce(jsonb_object_agg(key, value), '{}')
    from jsonb_each(p_data) where key = any (p_fields));
end $$;

-- The record as its sender last knew it: each field as the sender last sent it after "p_since", else
-- as it was before others changed it, else as it stands.
create function private.record_as_known(
  p_stored public.sync_records, p_sender text, p_since timestamptz
) returns jsonb language plpgsql stable as $$
begin
  return (
    with known as (
      select field,
        case when bool_or(c.sender = p_sender)
          then (array_agg(c.sent -> field order by c.changed_at desc)
            filter (where c.sender = p_sender))[1]
          else (array_agg(c.was -> field order by c.changed_at))[1]
        end as value
      from private.record_changes c cross join unnest(c.fields) as field
      where c.tenant_id = p_stored.tenant_id and c.entity = p_stored.entity and c.id = p_stored.id
        and c.changed_at > coalesce(p_since, '-infinity')
      group by field
    )
    select (p_stored.data - coalesce(array_agg(field), '{}'))
      || coalesce(jsonb_object_agg(field, value) filter (where value is not null), '{}')
    from known);
end $$;

create function private.add_difference(p_total jsonb, p_from jsonb, p_to jsonb) returns jsonb
language plpgsql immutable as $$
begin
  return to_jsonb(coalesce((p_total #>> '{}')::numeric, 0)
    + coalesce((p_to #>> '{}')::numeric, 0) - coalesce((p_from #>> '{}')::numeric, 0));
end $$;

-- Lays what the sender changed ("p_known" to "p_sent") over the stored record. "changed" names the
-- fields in which the sender's change took effect.
create function private.merge_record(
  p_entity text, p_known jsonb, p_sent jsonb, p_stored jsonb, out merged jsonb, out changed text[]
) language plpgsql stable as $$
declare
  rules jsonb;
  steps jsonb;
  stored_step integer;
  climbs boolean;
  came_late boolean;
begin
  select coalesce(jsonb_object_agg(r.field, r.rule), '{}'),
    jsonb_object_agg(r.field, r.steps) -> 'status'
  into rules, steps
  from private.merge_rules r where r.entity = p_entity;

  stored_step := coalesce((steps ->> (p_stored ->> 'status'))::integer, 0);
  climbs := coalesce((steps ->> (p_sent ->> 'status'))::integer, 0) > stored_step;
  came_late := not climbs and stored_step > 0
    and p_sent -> 'status' is distinct from p_known -> 'status';

  with fields as (
    select field, coalesce(rules ->> field, rules ->> '*') as rule,
      p_known -> field as known, p_sent -> field as sent, p_stored -> field as stored
    from jsonb_object_keys(p_known || p_sent || p_stored) as field
  ), changes as (
    select field,
      case when rule = 'TOTAL' then private.add_difference(stored, known, sent) else sent end as value
    from fields
    where case
      when rule = 'STOCK' and jsonb_typeof(stored) = 'number' then false
      when rule = 'STATUS' and climbs then sent is distinct from stored or sent is distinct from known
      when rule = 'STATUS' and came_late then false
      else sent is distinct from known
    end
  )
  select coalesce(array_agg(field), '{}'),
    (p_stored - coalesce(array_agg(field), '{}'))
      || coalesce(jsonb_object_agg(field, value) filter (where value is not null), '{}')
  into changed, merged
  from changes;
end $$;

-- Whether somebody edited the record: stock movements also renew its "updatedAt".
create function private.is_edit(p_fields text[]) returns boolean
language sql immutable as $$
  select p_fields <> '{}' and p_fields <> '{updatedAt}'
$$;

-------------------------------------------------------------------------------------------- stock

create function private.is_stock_entity(p_entity text) returns boolean
language sql immutable as $$
  select p_entity in ('products', 'rawMaterials')
$$;

-- Notes a stock move and answers how much of it is new.
create function private.note_stock_move(
  p_tenant_id text, p_entity text, p_id text, p_op_id text, p_delta numeric
) returns numeric language plpgsql as $$
declare
  counted numeric;
begin
  select delta into counted from private.stock_moves
  where tenant_id = p_tenant_id and entity = p_entity and id = p_id and op_id = p_op_id;

  insert into private.stock_moves values (p_tenant_id, p_entity, p_id, p_op_id, p_delta)
  on conflict (tenant_id, entity, id, op_id) do update set delta = excluded.delta;
  return p_delta - coalesce(counted, 0);
end $$;

-- Devices round every stock result to 3 decimals, too.
create function private.move_stock(p_data jsonb, p_by numeric) returns jsonb
language plpgsql immutable as $$
begin
  return case when p_by = 0 then p_data else jsonb_set(p_data, '{currentStock}',
    to_jsonb(round(coalesce((p_data ->> 'currentStock')::numeric, 0) + p_by, 3))) end;
end $$;

---------------------------------------------------------------------------------- storing versions

-- A record with what it holds, or last held when it is deleted. One that was never stored has no
-- updated_at.
create function private.find_record(p_tenant_id text, p_entity text, p_id text)
returns public.sync_records language plpgsql stable as $$
declare
  stored public.sync_records;
begin
  select * into stored from public.sync_records
  where tenant_id = p_tenant_id and entity = p_entity and id = p_id;
  if not found then
    stored.tenant_id := p_tenant_id;
    stored.entity := p_entity;
    stored.id := p_id;
    stored.data := '{}';
  elsif stored.deleted_at is not null then
    stored.data := coalesce((select data from private.deleted_records
      where tenant_id = p_tenant_id and entity = p_entity and id = p_id), '{}');
  end if;
  return stored;
end $$;

-- Stores the next version of a record. Whoever calls holds the store's clock (next_write_time).
create function private.store_version(
  p_stored public.sync_records, p_data jsonb, p_at timestamptz
) returns public.sync_records language plpgsql as $$
declare
  version public.sync_records := p_stored;
begin
  version.data := p_data;
  version.updated_at := p_at;
  version.deleted_at := null;

  insert into public.sync_records values (version.*)
  on conflict (tenant_id, entity, id) do update
    set data = excluded.data, updated_at = excluded.updated_at, deleted_at = null;
  if p_stored.deleted_at is not null then
    delete from private.deleted_records
    where tenant_id = version.tenant_id and entity = version.entity and id = version.id;
  end if;
  return version;
end $$;

-- Notes what somebody changed in a record that existed before.
create function private.note_change(
  p_before public.sync_records, p_at timestamptz, p_sender text, p_sent jsonb, p_changed text[]
) returns void language plpgsql as $$
begin
  if p_before.updated_at is not null and p_changed <> '{}' then
    insert into private.record_changes
    values (p_before.tenant_id, p_before.entity, p_before.id, p_at, p_sender, p_changed,
      private.pick_fields(p_before.data, p_changed), private.pick_fields(p_sent, p_changed));
  end if;
end $$;

create function private.store_deletion(
  p_stored public.sync_records, p_at timestamptz, p_sender text
) returns public.sync_records language plpgsql as $$
declare
  version public.sync_records := p_stored;
begin
  version.data := null;
  version.updated_at := p_at;
  version.deleted_at := p_at;

  insert into public.sync_records values (version.*)
  on conflict (tenant_id, entity, id) do update
    set data = null, updated_at = excluded.updated_at, deleted_at = excluded.deleted_at;
  insert into private.deleted_records
  values (version.tenant_id, version.entity, version.id, p_stored.data, p_sender);
  return version;
end $$;

-- The fields in which two versions differ.
create function private.changed_fields(p_before jsonb, p_after jsonb) returns text[]
language plpgsql immutable as $$
begin
  return (
    select coalesce(array_agg(field), '{}') from jsonb_object_keys(p_before || p_after) as field
    where p_before -> field is distinct from p_after -> field);
end $$;

-- Writes a record on the server's own behalf; null deletes it.
create or replace function private.put_record(
  p_tenant_id text, p_entity text, p_id text, p_data jsonb
) returns void language plpgsql volatile security definer set search_path = '' as $$
declare
  written_at timestamptz := private.next_write_time(p_tenant_id);
  stored public.sync_records := private.find_record(p_tenant_id, p_entity, p_id);
begin
  if p_data is not null then
    perform private.store_version(stored, p_data, written_at);
    perform private.note_change(
      stored, written_at, 'server', p_data, private.changed_fields(stored.data, p_data));
  elsif stored.deleted_at is null then
    perform private.store_deletion(stored, written_at, 'server');
  end if;
end $$;
