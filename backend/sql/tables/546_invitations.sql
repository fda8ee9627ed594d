alter table private.tenant_invites drop constraint tenant_invites_role_check;

alter table private.tenant_invites add constraint tenant_invites_role_check
  check (role in ('ADMIN', 'AREA_MANAGER', 'SUPERVISOR'));
