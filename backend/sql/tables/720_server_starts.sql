-- The newest change of each store that a start of the server found. Whatever bears a time between the two was written by
-- nobody, unless the data was restored from a copy: then it is what the copy lacks.
create table private.server_starts (
  tenant_id text not null references public.tenants (id),
  newest_change timestamptz not null,
  started_at timestamptz not null,
  primary key (tenant_id, newest_change)
);

-- When a move came here: what a restored copy lacks is told apart from what came since. Null in moves of before.
alter table private.stock_moves add column arrived_at timestamptz;

alter type private.pushed_row
  -- The version on which the change is based was lost with the server's data,
  add attribute is_lost boolean,
  -- and this is that version, but for its stock.
  add attribute is_unchanged boolean,
  -- That version itself, of a record with totals.
  add attribute version jsonb,
  -- What the server takes the sender to have known then. No device sends it.
  add attribute known jsonb;
