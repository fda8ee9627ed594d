-- A manager's password, typed at a device of the business, also opened it on every other computer. On the device itself
-- nobody needs these.
delete from private.remote_admin_sessions r using public.terminals t, public.tenants s
where t.secret_digest = r.device_digest and s.id = t.tenant_id
  and r.tenant_id = coalesce(s.parent_tenant_id, s.id);
