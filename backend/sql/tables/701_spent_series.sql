-- A till whose series has come to its end gets another one.
alter table private.device_series drop constraint device_series_terminal_id_tenant_id_issuer_key;

create index device_series_of_tills on private.device_series (terminal_id, tenant_id, issuer);

-- As private.correlative_of counts the numbers of sales.
create function private.credit_note_number(p_cancellation jsonb) returns integer
language sql immutable as $$
  select private.correlative_of(jsonb_build_object('correlative', p_cancellation -> 'creditNoteCorrelative'))
$$;

create index sync_records_credit_notes on public.sync_records
  (tenant_id, (data ->> 'creditNoteSeries'), private.credit_note_number(data))
  where entity = 'saleCancellations' and data ? 'creditNoteSeries';
