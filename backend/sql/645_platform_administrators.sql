-- Who administers a business, for whoever runs the platform: her computer knows nobody's staff.

create function public.platform_admin_email(p_tenant_id text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  perform private.require_platform_owner();
  return (
    select lower(data ->> 'email') from public.sync_records
    where tenant_id = private.business_root(p_tenant_id) and entity = 'users' and deleted_at is null
      and data ->> 'role' = 'ADMIN' and coalesce(data ->> 'email', '') <> ''
    order by data ->> 'createdAt', id limit 1);
end $$;
