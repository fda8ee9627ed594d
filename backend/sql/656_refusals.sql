-- A push with many refused rows is answered as fast as before the log noted them.

-- A till may name any store: what it may not write there is told of its own. Both settings last as long as the push.
create or replace function private.note_refusal(p_pushed jsonb, p_reason text) returns void
language plpgsql as $$
declare
  store text := coalesce(p_pushed ->> 'tenant_id', '');
  refused text := concat_ws(' ', store, p_pushed ->> 'entity', p_pushed ->> 'id');
  -- The last store that was named, and the one where that is noted.
  known jsonb := coalesce(nullif(current_setting('zelto.refused_store', true), ''), '[]')::jsonb;
begin
  if current_setting('zelto.refused_record', true) = refused then
    return; -- the push repeats it
  end if;
  perform set_config('zelto.refused_record', refused, true);
  if known ->> 0 is distinct from store then
    known := jsonb_build_array(store, case
      when exists (select from private.caller_stores() own where own = store) then store
      else (private.caller_device()).tenant_id end);
    perform set_config('zelto.refused_store', known::text, true);
  end if;
  perform private.note_platform_change('SYNC_REJECTED', known ->> 1, jsonb_build_object(
    'entity', left(p_pushed ->> 'entity', 40), 'id', left(p_pushed ->> 'id', 80), 'reason', left(p_reason, 300)));
end $$;
