-- The platform's own company. Only the server lets people in there.
alter table private.settings add column platform_company text references public.tenants (id);

-- Everybody proves himself anew: so far a device could be trusted without a code.
delete from private.platform_owners;
