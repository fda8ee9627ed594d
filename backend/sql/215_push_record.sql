-- What becomes of one record that a device pushes.

create type private.pushed_row as (
  tenant_id text,
  entity text,
  id text,
  data jsonb,
  -- The version that the change is based on, if the device knows one.
  base_updated_at timestamptz,
  -- {"currentStock": difference, "op_id": text}
  stock_deltas jsonb,
  deleted boolean,
  -- The two that no device sends: who pushes, and the time that its change gets.
  sender text,
  pushed_at timestamptz
);

create type private.push_answer as (
  tenant_id text,
  entity text,
  id text,
  -- The version that counts from now on. A refusal without it leaves the device's record waiting.
  data jsonb,
  updated_at timestamptz,
  deleted_at timestamptz,
  rejected boolean,
  reason text,
  error text
);

create function private.push_record(p_pushed private.pushed_row) returns private.push_answer
language plpgsql as $$
declare
  stored public.sync_records :=
    private.find_record(p_pushed.tenant_id, p_pushed.entity, p_pushed.id);
begin
  if p_pushed.deleted then
    return private.push_deletion(p_pushed, stored);
  end if;
  p_pushed.data := private.clean_data(p_pushed.entity, p_pushed.data);
  if stored.updated_at is null or private.was_deleted_by(stored, p_pushed.sender) then
    return private.push_new_record(p_pushed, stored);
  end if;
  return private.push_change(p_pushed, stored);
end $$;

-- Whoever deleted a record and sends it again has made it anew.
create function private.was_deleted_by(p_stored public.sync_records, p_sender text) returns boolean
language plpgsql stable as $$
begin
  return p_stored.deleted_at is not null and exists (
    select from private.deleted_records
    where tenant_id = p_stored.tenant_id and entity = p_stored.entity and id = p_stored.id
      and deleted_by = p_sender);
end $$;

create function private.push_new_record(
  p_pushed private.pushed_row, p_stored public.sync_records
) returns private.push_answer language plpgsql as $$
declare
  first jsonb := p_pushed.data;
  is_refused boolean := false;
  version public.sync_records;
begin
  if p_pushed.entity = 'tenants' then
    first := private.first_store_record(first);
  elsif p_pushed.entity = 'approvalRequests' and first ->> 'action' = 'DEVICE_ACCESS' then
    -- Only the server writes these, so what it doesn't know is gone.
    p_stored.deleted_at := p_pushed.pushed_at;
    return private.answer_version(p_stored, true, 'REVIVE');
  elsif p_pushed.entity = 'approvalRequests'
      and not private.may_set_request_status(p_pushed.tenant_id, null, first) then
    first := private.as_undecided(first);
    is_refused := true;
  end if;

  perform private.check_change(p_stored, null, first);
  perform private.take_stock_move(p_pushed);
  version := private.store_version(p_stored, first, p_pushed.pushed_at);
  -- Of a record that was made anew, every field is the sender's own.
  perform private.note_change(p_stored, p_pushed.pushed_at, p_pushed.sender, first,
    array(select jsonb_object_keys(p_stored.data || first)));
  perform private.follow_change(p_stored, null, first);
  return private.answer_version(version, is_refused, null);
end $$;

create function private.push_change(p_pushed private.pushed_row, p_stored public.sync_records)
returns private.push_answer language plpgsql as $$
declare
  is_deleted boolean := p_stored.deleted_at is not null;
  protected text[] := private.protected_fields(p_pushed.tenant_id, p_pushed.entity);
  moved numeric := private.take_stock_move(p_pushed);
  version public.sync_records := p_stored;
  known jsonb;
  edit record;
begin
  if p_pushed.entity = 'approvalRequests' and not private.may_set_request_status(
      p_pushed.tenant_id, p_stored.data, p_pushed.data) then
    return private.answer_version(p_stored, true, case when is_deleted then 'REVIVE' end);
  end if;

  known := private.record_as_known(p_stored, p_pushed.sender, p_pushed.base_updated_at);
  edit := private.merge_record(p_pushed.entity,
    private.with_fields_of(known, p_stored.data, protected),
    private.with_fields_of(p_pushed.data, p_stored.data, protected),
    p_stored.data);

  -- Only an edit brings a deleted record back. Stock that moved counts all the same, should an edit
  -- come later.
  if is_deleted and not private.is_edit(edit.changed) then
    update private.deleted_records set data = private.move_stock(data, moved)
    where tenant_id = p_stored.tenant_id and entity = p_stored.entity and id = p_stored.id;
    return private.answer_version(p_stored, true, 'REVIVE');
  end if;

  if edit.changed <> '{}' or moved <> 0 then
    edit.merged := private.move_stock(private.clean_data(p_pushed.entity, edit.merged), moved);
    perform private.check_change(p_stored, p_stored.data, edit.merged);
    version := private.store_version(p_stored, edit.merged, p_pushed.pushed_at);
    perform private.note_change(
      p_stored, p_pushed.pushed_at, p_pushed.sender, p_pushed.data, edit.changed);
    perform private.follow_change(p_stored, p_stored.data, edit.merged);
  end if;
  return private.answer_version(version, false, case
    when private.is_stock_entity(p_pushed.entity) and version.data <> p_pushed.data then 'MERGED' end);
end $$;

-- An edit that the deleter had not seen wins over the deletion.
create function private.push_deletion(p_pushed private.pushed_row, p_stored public.sync_records)
returns private.push_answer language plpgsql as $$
declare
  version public.sync_records;
begin
  if p_stored.deleted_at is not null then
    return private.answer_version(p_stored, false, null);
  elsif p_pushed.entity = 'tenants' and p_stored.updated_at is null then
    raise exception 'Solo la plataforma puede cerrar una tienda.';
  elsif p_pushed.entity = 'tenants' or private.was_edited_meanwhile(p_pushed) then
    return private.answer_version(p_stored, true, null);
  end if;

  if p_stored.updated_at is not null then
    perform private.check_change(p_stored, p_stored.data, null);
  end if;
  version := private.store_deletion(p_stored, p_pushed.pushed_at, p_pushed.sender);
  perform private.follow_change(p_stored, p_stored.data, null);
  return private.answer_version(version, false, null);
end $$;

create function private.was_edited_meanwhile(p_pushed private.pushed_row) returns boolean
language plpgsql stable as $$
begin
  return exists (
    select from private.record_changes
    where tenant_id = p_pushed.tenant_id and entity = p_pushed.entity and id = p_pushed.id
      and changed_at > coalesce(p_pushed.base_updated_at, '-infinity')
      and sender <> p_pushed.sender and private.is_edit(fields));
end $$;

create function private.answer_version(p_version public.sync_records, p_rejected boolean, p_reason text)
returns private.push_answer language plpgsql immutable as $$
begin
  return (p_version.tenant_id, p_version.entity, p_version.id,
    case when p_version.deleted_at is null then p_version.data end,
    p_version.updated_at, p_version.deleted_at, p_rejected, p_reason, null::text)::private.push_answer;
end $$;

-- How far a pushed row moves the stock, beyond what earlier attempts already counted.
create function private.take_stock_move(p_pushed private.pushed_row) returns numeric
language plpgsql as $$
begin
  if p_pushed.stock_deltas is null or not private.is_stock_entity(p_pushed.entity) then
    return 0;
  end if;
  return private.note_stock_move(p_pushed.tenant_id, p_pushed.entity, p_pushed.id,
    p_pushed.stock_deltas ->> 'op_id', (p_pushed.stock_deltas ->> 'currentStock')::numeric);
end $$;

create function private.with_fields_of(p_data jsonb, p_other jsonb, p_fields text[]) returns jsonb
language sql immutable as $$
  select case when p_fields = '{}' then p_data
    else (p_data - p_fields) || private.pick_fields(p_other, p_fields) end
$$;
