-- When a trial became a real business. What it sold before was made up.
alter table public.tenants add column became_real_at timestamptz;

-- Companies that have their certificate already: their stores' devices learn when it ends.
update public.sync_records r set updated_at = clock_timestamp(), data = r.data || jsonb_build_object(
  'sunatCertificateExpiresAt', to_char(c.certificate_expires_at at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"'))
from private.billing_companies c
where r.entity = 'tenants' and r.tenant_id = c.tenant_id and r.id = c.tenant_id and r.deleted_at is null
  and c.certificate is not null;
