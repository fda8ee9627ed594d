-- Accounts that a push left as they were, because to put them in order took too long.
create table private.unsettled_accounts (
  tenant_id text not null,
  id text not null,
  attempts integer not null,
  primary key (tenant_id, id)
);

-- How long one push may put accounts in order, twice: first their lines, then what follows from them.
alter table private.settings add column settling_time interval not null default '200 ms';
