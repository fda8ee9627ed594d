-- Anybody may name a RUC. Who only names it no longer keeps others from a series.
alter table private.device_series drop constraint device_series_pkey;
alter table private.device_series add primary key (issuer, code, tenant_id);

-- Tells who really issues under a RUC.
create index tax_documents_accepted on private.tax_documents (ruc, tenant_id)
  where destination = 'PRODUCCION' and status in ('ACCEPTED', 'ACCEPTED_WITH_WARNINGS');
