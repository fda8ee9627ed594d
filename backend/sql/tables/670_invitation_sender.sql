alter table private.tenant_invites add column invited_by text;
