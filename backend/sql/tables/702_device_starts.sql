-- The starts of each till's program that the server heard of. One of them counts; the others have been replaced.
create table private.device_starts (
  terminal_id text not null references public.terminals (id) on delete cascade,
  start_number text not null,
  replaced_at timestamptz,
  primary key (terminal_id, start_number)
);

create unique index device_starts_counting on private.device_starts (terminal_id) where replaced_at is null;
