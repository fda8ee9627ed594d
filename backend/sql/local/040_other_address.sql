-- An account gets another address by a code that is sent there. The code's row names the address that it has until then.
alter table auth.codes drop constraint codes_kind_check;
alter table auth.codes add constraint codes_kind_check
  check (kind in ('signup', 'email', 'recovery', 'invite', 'email_change'));
