-- One till corrects how a sale was paid, another one voids it without knowing. The void stands, whichever came
-- first, but the shift's totals lost the old payment with it and keep the corrected one. Whoever voided puts
-- that right: he hears what he had taken the sale for ("before") and what had become of it ("made").
alter type private.push_answer add attribute overtaken jsonb;

-- The record as its sender last knew it: each field as the sender last sent it after "p_since", else
-- as it was before others changed it, else as it stands. What was changed from "p_until" on is left out.
drop function private.record_as_known(public.sync_records, text, timestamptz);
create function private.record_as_known(
  p_stored public.sync_records, p_sender text, p_since timestamptz,
  p_until timestamptz default 'infinity'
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
        and c.changed_at > coalesce(p_since, '-infinity') and c.changed_at < p_until
      group by field
    )
    select (p_stored.data - coalesce(array_agg(field), '{}'))
      || coalesce(jsonb_object_agg(field, value) filter (where value is not null), '{}')
    from known);
end $$;

-- Reads it from the noted changes, so that a sender whose answer was lost hears the same again.
create function private.overtaken_payment(p_pushed private.pushed_row) returns jsonb
language plpgsql stable as $$
declare
  fields text[] := '{status,paymentMethod,payments,changePEN,changeUSD}';
  sale public.sync_records;
  void private.record_changes;
  known jsonb;
begin
  if p_pushed.entity <> 'sales' or p_pushed.data ->> 'status' is distinct from 'CANCELLED' then
    return null;
  end if;
  select * into void from private.record_changes c
  where c.tenant_id = p_pushed.tenant_id and c.entity = p_pushed.entity and c.id = p_pushed.id
    and c.sender = p_pushed.sender and c.changed_at > coalesce(p_pushed.base_updated_at, '-infinity')
    and 'status' = any (c.fields);
  if not found then
    return null;
  end if;

  sale := private.find_record(p_pushed.tenant_id, p_pushed.entity, p_pushed.id);
  sale.data := private.pick_fields(sale.data - void.fields || void.was, fields);
  known := private.pick_fields(private.record_as_known(
    sale, p_pushed.sender, p_pushed.base_updated_at, void.changed_at), fields);
  return case when known <> sale.data then jsonb_build_object('before', known, 'made', sale.data) end;
end $$;

create or replace function private.push_record(p_pushed private.pushed_row) returns private.push_answer
language plpgsql as $$
declare
  stored public.sync_records :=
    private.find_record(p_pushed.tenant_id, p_pushed.entity, p_pushed.id);
  answer private.push_answer;
begin
  if p_pushed.deleted then
    return private.push_deletion(p_pushed, stored);
  end if;
  p_pushed.data := private.clean_data(p_pushed.entity, p_pushed.data);
  if private.is_receipt_token_taken(p_pushed) then
    p_pushed.data := p_pushed.data - 'receiptToken';
  end if;
  if stored.updated_at is null or private.was_deleted_by(stored, p_pushed.sender) then
    if private.names_false_authorizer(p_pushed) then
      p_pushed.data := p_pushed.data || jsonb_build_object('authorizedBy', p_pushed.data -> 'cashierName');
    end if;
    return private.push_new_record(p_pushed, stored);
  end if;
  p_pushed.data := private.with_fields_of(p_pushed.data, stored.data,
    private.lasting_fields(stored, p_pushed.data) || private.late_hash(p_pushed, stored));
  answer := private.push_change(p_pushed, stored);
  answer.waits := private.waiting_settings(p_pushed, stored);
  answer.overtaken := private.overtaken_payment(p_pushed);
  return answer;
end $$;
