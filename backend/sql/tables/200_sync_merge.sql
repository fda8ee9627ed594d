-- How the changes of several devices become one record. Each start that writes the functions anew fills it.
create table private.merge_rules (
  entity text not null,
  field text not null,
  rule text not null check (rule in ('STATUS', 'TOTAL', 'STOCK')),
  -- Of a status: the step of each value above the first.
  steps jsonb not null default '{}',
  primary key (entity, field)
);

-- Every change of a record since it was first stored, kept for good: a device that comes back after
-- months still needs to be told apart from the version that it left with.
create table private.record_changes (
  tenant_id text not null,
  entity text not null,
  id text not null,
  -- The updated_at of the version that the change made.
  changed_at timestamptz not null,
  -- The device, or 'server'.
  sender text not null,
  fields text[] not null,
  -- The values of these fields before the change and as they were sent. A field that is missing here
  -- was missing in the record.
  was jsonb not null,
  sent jsonb not null,
  primary key (tenant_id, entity, id, changed_at)
);

-- The stock moves that were counted. A device repeats a move under the same op_id until it has its
-- answer, and may have sold more in the meantime.
create table private.stock_moves (
  tenant_id text not null,
  entity text not null,
  id text not null,
  op_id text not null,
  delta numeric not null,
  primary key (tenant_id, entity, id, op_id)
);

-- What a deleted record last held, for an edit that brings it back.
create table private.deleted_records (
  tenant_id text not null,
  entity text not null,
  id text not null,
  data jsonb not null,
  deleted_by text not null,
  primary key (tenant_id, entity, id)
);
