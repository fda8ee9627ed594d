-- Boletas, facturas and credit notes on their way to the tax authority.

------------------------------------------------------------------------------------------- companies

-- Who issues a store's documents. Secrets are sealed by the server, with a key that isn't in the database.
create table private.billing_companies (
  tenant_id text primary key references public.tenants (id),
  ruc text not null,
  legal_name text not null,
  trade_name text not null,
  address_line text not null,
  ubigeo text not null,
  department text not null,
  province text not null,
  district text not null,
  establishment_code text not null,
  environment text not null check (environment in ('BETA', 'SIMULACION', 'PRODUCCION')),
  sealed_sol text,
  certificate text,
  certificate_sha256 text,
  certificate_expires_at timestamptz,
  certificate_names_ruc boolean,
  sealed_private_key text,
  updated_at timestamptz not null default now()
);

-- Which tills can sign by themselves, and who allowed it.
create table private.signing_keys_given (
  tenant_id text not null references public.tenants (id),
  account_id text not null,
  device_label text not null,
  certificate_sha256 text not null,
  given_at timestamptz not null default now()
);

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
    'sunatBillingMode', case
      when company.ruc is distinct from store_ruc or company.certificate is null then 'OFF'
      when company.environment = 'SIMULACION' then 'LIVE'
      when company.sealed_sol is null then 'OFF'
      when is_trial = (company.environment = 'BETA') then 'LIVE'
      else 'OFF'
    end));
end $$;

-- Keeps the list of stores in step with the stores' own records. A new RUC, or a trial that becomes real, settles anew
-- how the store bills.
create or replace function private.follow_store_record(p_store jsonb) returns void
language sql as $$
  update public.tenants set
    business_name = coalesce(p_store ->> 'businessName', ''),
    trade_name = coalesce(p_store ->> 'tradeName', ''),
    tax_id = nullif(p_store ->> 'taxId', ''),
    address = p_store ->> 'address',
    city = p_store ->> 'city',
    phone = p_store ->> 'phone',
    ticket_slogan = p_store ->> 'ticketSlogan',
    ticket_footer = p_store ->> 'ticketFooter',
    paper_width = case when p_store ->> 'paperWidth' = '58mm' then '58mm' else '80mm' end,
    business_type = p_store ->> 'businessType',
    is_sandbox = case when p_store -> 'isSandbox' in ('true', 'false')
      then (p_store ->> 'isSandbox')::boolean else is_sandbox end,
    updated_at = now()
  where id = p_store ->> 'id';
  select private.settle_billing(p_store ->> 'id')
$$;

-- The fields of an existing record that this caller can't change: the stored values stay.
create or replace function private.protected_fields(p_tenant_id text, p_entity text) returns text[]
language plpgsql stable as $$
begin
  return case
    when p_entity = 'tenants' then
      case when private.caller_is_platform_owner() then '{sunatBillingMode,sunatEnvironment}'::text[] else
        '{activeModules,isSandbox,igvSchedule,sunatBillingMode,sunatEnvironment,parentTenantId,taxId}'::text[] end
      || case when private.is_caller_admin(p_tenant_id) then '{}'::text[]
        else private.administrators_settings() end
    when p_entity = 'approvalRequests' and not private.is_caller_admin(p_tenant_id) then
      '{decidedById,decidedByName,decidedAt,decisionNote}'::text[]
    else '{}'::text[]
  end;
end $$;

------------------------------------------------------------------------------------------- documents

-- One for each key: a till that asks again learns what became of it.
create table private.tax_documents (
  tenant_id text not null references public.tenants (id),
  key text not null,
  document_type text not null check (document_type in ('01', '03', '07')),
  series text not null,
  correlative integer not null,
  ruc text not null,
  -- Where it goes was settled when it arrived.
  destination text not null check (destination in ('BETA', 'PRODUCCION', 'NOWHERE')),
  signed_xml text not null,
  digest_value text not null,
  qr_text text not null,
  status text not null,
  response_code text,
  response_description text,
  cdr text,
  attempts integer not null default 0,
  next_attempt_at timestamptz,
  created_at timestamptz not null default now(),
  primary key (tenant_id, key),
  unique (tenant_id, document_type, series, correlative)
);
create index tax_documents_due on private.tax_documents (next_attempt_at)
  where next_attempt_at is not null;

-- What tills have in their queues, so that another one can finish it.
create table private.document_backups (
  tenant_id text not null references public.tenants (id),
  id text not null,
  sale_id text not null,
  series text not null,
  correlative integer not null,
  status text not null check (status in ('SIGNING', 'PENDING', 'AWAITING_RESULT', 'DONE', 'FAILED')),
  signed_xml text,
  signed_payload text,
  last_error text,
  created_at timestamptz not null,
  primary key (tenant_id, id)
);
create index document_backups_unfinished on private.document_backups (tenant_id)
  where status not in ('DONE', 'FAILED');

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
  where b.status not in ('DONE', 'FAILED');
end $$;

-- What the calling till could finish for others. A document that the service holds already is only asked about: its text
-- needn't travel.
create function public.pull_sunat_backlog()
returns table (
  id text, tenant_id text, sale_id text, series text, correlative integer, status text,
  signed_xml text, signed_payload text, created_at timestamptz
) language sql stable security definer set search_path = '' as $$
  select b.id, b.tenant_id, b.sale_id, b.series, b.correlative, b.status,
    case when d.key is null then b.signed_xml end,
    case when d.key is null then b.signed_payload end,
    b.created_at
  from private.document_backups b
  left join private.tax_documents d on d.tenant_id = b.tenant_id and d.key = b.id
  where b.tenant_id in (select private.caller_stores())
    and b.status not in ('DONE', 'FAILED')
    and (b.status <> 'SIGNING' or b.created_at < now() - interval '2 minutes')
  order by b.created_at, b.correlative
$$;

-- Closes a trial store and forgets what it held.
create or replace function public.delete_sandbox_store(p_tenant_id text) returns void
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
  delete from private.photos where business_id = any (stores);
  delete from private.billing_companies where tenant_id = any (stores);
  delete from private.signing_keys_given where tenant_id = any (stores);
  delete from private.tax_documents where tenant_id = any (stores);
  delete from private.document_backups where tenant_id = any (stores);
end $$;
