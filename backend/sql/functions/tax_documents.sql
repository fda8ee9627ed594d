-- Boletas and facturas on their way to the tax authority: whether a store's are real, and what tills keep here.

-- Whether a store's boletas and facturas are real. A real business never hands out one that only the test service
-- accepted, and a trial never sends one to the tax authority itself.
create function private.settle_billing(p_tenant_id text) returns void
language plpgsql as $$
declare
  company private.billing_companies;
  store_ruc text;
  is_trial boolean;
begin
  select * into company from private.billing_companies where tenant_id = p_tenant_id;
  if company.tenant_id is null then
    return;
  end if;
  select s.tax_id, main.is_sandbox into store_ruc, is_trial
  from public.tenants s join public.tenants main on main.id = private.business_root(s.id)
  where s.id = p_tenant_id;
  perform private.patch_store(p_tenant_id, jsonb_build_object(
    'sunatEnvironment', company.environment,
    'sunatCertificateExpiresAt',
      case when company.certificate is not null then private.iso_time(company.certificate_expires_at) end,
    'sunatBillingMode', case
      when company.ruc is distinct from store_ruc or company.certificate is null then 'OFF'
      when company.environment = 'SIMULACION' then 'LIVE'
      when company.sealed_sol is null then 'OFF'
      when is_trial = (company.environment = 'BETA') then 'LIVE'
      else 'OFF'
    end));
end $$;

create function private.note_when_real() returns trigger
language plpgsql as $$
begin
  new.became_real_at := now();
  return new;
end $$;

create trigger note_when_real before update of is_sandbox on public.tenants
  for each row when (old.is_sandbox and not new.is_sandbox) execute function private.note_when_real();

-- Which service of the tax authority gets a document. What was sold as a trial is never declared, however late it
-- arrives, and a credit note follows the document that it takes back.
create function private.destination_of(p_tenant_id text, p_key text) returns text
language plpgsql stable as $$
declare
  sale_id text := substr(p_key, length('sale-') + 1);
begin
  return coalesce(
    (select destination from private.tax_documents where tenant_id = p_tenant_id and key = 'sale-' || sale_id),
    (select case
        when main.is_sandbox then 'BETA'
        when (private.find_record(p_tenant_id, 'sales', sale_id)).data ->> 'createdAt'
          < private.iso_time(main.became_real_at) then 'BETA'
        else 'PRODUCCION'
      end
      from public.tenants main where main.id = private.business_root(p_tenant_id)));
end $$;

-- All or nothing. What is finished stays finished, and what is signed stays signed.
create function public.backup_sunat_documents(p_items jsonb) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if exists (
      select from jsonb_array_elements(p_items) item
      where item ->> 'tenantId' is null
        or item ->> 'tenantId' not in (select private.caller_stores())) then
    raise exception 'Este equipo no puede respaldar comprobantes de esa tienda.';
  end if;
  perform private.require_room_to_send(array(select item ->> 'tenantId' from jsonb_array_elements(p_items) item));
  insert into private.document_backups as b
    (tenant_id, id, sale_id, series, correlative, status, signed_xml, signed_payload, last_error, created_at)
  select "tenantId", id, "saleId", series, correlative, status, "signedXml", "signedPayload", "lastError", "createdAt"
  from jsonb_to_recordset(p_items) as item (
    "tenantId" text, id text, "saleId" text, series text, correlative integer, status text,
    "signedXml" text, "signedPayload" text, "lastError" text, "createdAt" timestamptz)
  on conflict (tenant_id, id) do update set
    series = excluded.series,
    correlative = excluded.correlative,
    status = excluded.status,
    signed_xml = coalesce(excluded.signed_xml, b.signed_xml),
    signed_payload = coalesce(excluded.signed_payload, b.signed_payload),
    last_error = excluded.last_error
  where case when (b.series, b.correlative) = (excluded.series, excluded.correlative)
    then b.status not in ('DONE', 'FAILED')
    else private.replaces_note(b.tenant_id, b.id, excluded.series, excluded.correlative) end;
end $$;

-- After it was written, when its packed size is known.
create function private.count_backup_size() returns trigger
language plpgsql as $$
begin
  perform private.add_store_size(new.tenant_id, (
    select sum(coalesce(pg_column_size(after), 0) - coalesce(pg_column_size(before), 0)) from (values
      (old.signed_xml, new.signed_xml), (old.signed_payload, new.signed_payload), (old.last_error, new.last_error),
      (old.sale_id, new.sale_id), (old.series, new.series)) as texts (before, after)));
  return null;
end $$;

create trigger count_size after insert or update on private.document_backups
  for each row execute function private.count_backup_size();

-- Whether a credit note with another number takes the place of the one that a sale has: never of one that was accepted or
-- still waits, and never with a number that the authority refused itself.
create function private.replaces_note(p_tenant_id text, p_key text, p_series text, p_correlative integer)
returns boolean language sql stable as $$
  select p_key like 'note-%' and not exists (
    select from private.tax_documents
    where tenant_id = p_tenant_id and case when status in ('REJECTED_BY_SUNAT', 'REFUSED')
      then document_type = '07' and (series, correlative) = (p_series, p_correlative)
      else key = p_key end)
$$;

-- What the authority said to a refused note stays, under a key of its own.
create function private.make_room_for_note(p_tenant_id text, p_key text, p_series text, p_correlative integer)
returns void language sql as $$
  update private.tax_documents set key = concat(key, '/', series, '-', correlative)
  where tenant_id = p_tenant_id and key = p_key
    and private.replaces_note(p_tenant_id, p_key, p_series, p_correlative)
$$;

-- What the calling till could finish for others, the oldest of each store first: it asks for more once these are done,
-- which takes days where a certificate has expired. A document that the service holds already is only asked about: its
-- text needn't travel.
create function public.pull_sunat_backlog()
returns table (
  id text, tenant_id text, sale_id text, series text, correlative integer, status text,
  signed_xml text, signed_payload text, created_at timestamptz
) language plpgsql volatile security definer set search_path = '' as $$
begin
  for id, tenant_id, sale_id, series, correlative, status, signed_xml, signed_payload, created_at in
    select b.id, b.tenant_id, b.sale_id, b.series, b.correlative, b.status,
      case when d.key is null then b.signed_xml end,
      case when d.key is null then b.signed_payload end,
      b.created_at
    from private.document_backups b
    left join private.tax_documents d on d.tenant_id = b.tenant_id and d.key = b.id
    where b.tenant_id in (select private.caller_stores())
      and b.status not in ('DONE', 'FAILED')
      and (b.status <> 'SIGNING' or b.created_at < now() - interval '2 minutes')
      -- Whoever takes over a credit note goes on from its number.
      and not (b.id like 'note-%' and private.is_far_above(b.correlative, private.last_credit_note(b.tenant_id, b.series)))
    order by row_number() over (partition by b.tenant_id order by b.created_at, b.correlative), b.created_at
  loop
    exit when not private.fits_answer(jsonb_build_array(sale_id, series, signed_xml, signed_payload), true);
    return next;
  end loop;
end $$;
