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
