-- What a server lacks whose data was restored from a copy, and how the devices bring it back.

-- Noted by every start, before it writes anything. Answers the start's name.
create function private.note_server_start() returns timestamptz
language sql volatile as $$
  insert into private.server_starts (tenant_id, newest_change, started_at)
  select tenant_id, last_write, now() from private.store_clocks order by tenant_id for update
  on conflict (tenant_id, newest_change) do update set started_at = excluded.started_at;
  select now()
$$;

-- For a device that last spoke with the start "p_since": whatever it knows of between these times is gone.
create function public.lost_times(p_tenant_id text, p_since timestamptz)
returns table (lost_after timestamptz, lost_until timestamptz)
language sql stable security definer set search_path = '' as $$
  select newest_change, started_at from private.server_starts
  where tenant_id = p_tenant_id and started_at > p_since and started_at > newest_change
    and (p_tenant_id in (select private.caller_stores()) or p_tenant_id = private.waiter_store())
$$;

-- What the sender knows of a record whose version he had was lost: that version, and what he has sent since.
create function private.known_since_lost(p_pushed private.pushed_row) returns jsonb
language sql stable as $$
  with own as (
    select distinct on (field) field, sent -> field as value
    from private.record_changes, unnest(fields) as field
    where tenant_id = p_pushed.tenant_id and entity = p_pushed.entity and id = p_pushed.id
      and sender = p_pushed.sender and changed_at > p_pushed.base_updated_at
    order by field, changed_at desc
  )
  select (private.lost_version(p_pushed) - coalesce(array_agg(field), '{}'))
    || coalesce(jsonb_object_agg(field, value) filter (where value is not null), '{}')
  from own
$$;

-- What a lost version held, where its sender still has it as it was.
create function private.lost_version(p_pushed private.pushed_row) returns jsonb
language sql stable as $$
  select case
    when p_pushed.is_unchanged and p_pushed.stock_deltas is not null then
      jsonb_set(p_pushed.data, '{currentStock}', to_jsonb(private.stock_when_lost(p_pushed)))
    when p_pushed.is_unchanged then p_pushed.data
  end
$$;

create function private.stock_when_lost(p_pushed private.pushed_row) returns numeric
language sql immutable as $$
  select (p_pushed.data ->> 'currentStock')::numeric - (p_pushed.stock_deltas ->> 'currentStock')::numeric
$$;

-- Puts a lost version back in its place among the changes, before what was changed since is laid over it. The first device
-- that knows it brings it, and to all others it is what they knew.
create function private.return_lost_version(p_pushed private.pushed_row, p_stored public.sync_records)
returns public.sync_records language plpgsql as $$
declare
  lost private.pushed_row := p_pushed;
  stock numeric := private.stock_when_lost(p_pushed);
  moved numeric;
  start private.server_starts;
begin
  select * into start from private.server_starts
  where tenant_id = p_pushed.tenant_id and newest_change < p_pushed.base_updated_at
    and started_at > p_pushed.base_updated_at
  order by newest_change desc limit 1;
  -- Of a table a phone changes little: its version in this place would keep a till from bringing the rest.
  if start is null or p_stored.deleted_at is not null
      or p_pushed.entity = 'diningTables' and private.waiter_store() is not null or exists (
      select from private.record_changes
      where tenant_id = p_pushed.tenant_id and entity = p_pushed.entity and id = p_pushed.id
        and changed_at >= p_pushed.base_updated_at and changed_at < start.started_at) then
    return p_stored;
  end if;

  lost.pushed_at := p_pushed.base_updated_at;
  lost.stock_deltas := null;
  lost.data := coalesce(private.lost_version(p_pushed), case when p_stored.updated_at is null then p_pushed.data
    else private.record_as_known(p_stored, p_pushed.sender, p_pushed.base_updated_at)
      || case when private.count_time(p_pushed.data) < p_pushed.base_updated_at
        then private.pick_fields(p_pushed.data, '{lastCount}') else '{}' end end);
  lost.known := null;
  if stock is not null then
    lost.data := jsonb_set(lost.data, '{currentStock}', to_jsonb(stock));
    moved := stock - private.stock_without_lost(p_stored, lost.data, start.started_at);
    -- When each of these moves was made nobody knows any more. A count that comes later holds them.
    lost.stock_deltas := jsonb_build_object('currentStock', moved, 'op_id', 'lost ' || lost.pushed_at,
      'moves', jsonb_build_array(
        jsonb_build_array(start.newest_change, moved, lost.data #> '{lastCount,id}')));
  end if;
  if p_stored.updated_at is null then
    lost.stock_deltas := null;
    perform private.push_new_record(lost, p_stored);
  else
    lost.data := private.with_kept_fields(lost, p_stored);
    perform private.push_change(lost, p_stored);
  end if;
  insert into private.record_changes
  values (p_pushed.tenant_id, p_pushed.entity, p_pushed.id, lost.pushed_at, p_pushed.sender, '{}', '{}', '{}')
  on conflict do nothing;
  -- To those who fetch what is new, it is.
  update public.sync_records set updated_at = p_pushed.pushed_at
  where tenant_id = p_pushed.tenant_id and entity = p_pushed.entity and id = p_pushed.id;
  return private.find_record(p_pushed.tenant_id, p_pushed.entity, p_pushed.id);
end $$;

-- The stock that a lost version would have by the moves that came before the start. The moves that it lacks came back, or
-- don't matter any more: a count came since.
create function private.stock_without_lost(
  p_stored public.sync_records, p_lost jsonb, p_started_at timestamptz
) returns numeric language plpgsql stable as $$
declare
  count_id text := p_lost #>> '{lastCount,id}';
  counted_at timestamptz := private.count_time(p_lost);
  is_same_count boolean := count_id is not distinct from p_stored.data #>> '{lastCount,id}';
  moved numeric;
begin
  if not is_same_count
      and (counted_at > coalesce(private.count_time(p_stored.data), '-infinity')) is not true then
    return (p_lost ->> 'currentStock')::numeric;
  end if;
  select coalesce(sum(delta), 0) into moved from private.stock_moves
  where tenant_id = p_stored.tenant_id and entity = p_stored.entity and id = p_stored.id
    and coalesce(arrived_at > p_started_at, false) = is_same_count
    and (count_id is null or moved_at > counted_at or known_count = count_id);
  return case when is_same_count then (p_stored.data ->> 'currentStock')::numeric - moved
    else (p_lost #>> '{lastCount,stock}')::numeric + moved end;
end $$;
