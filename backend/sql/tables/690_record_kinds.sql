-- What holds for every record of a kind. functions/record_kinds.sql fills it and explains the traits.
create table private.record_kinds (
  entity text primary key,
  traits text[] not null check (traits <@ '{KEPT,DELETION_LOGGED,SHARED,STOCK,SALON,OF_A_SHIFT,WAITERS_READ,
    WAITERS_READ_RECENT,WAITERS_WRITE}'),
  -- The only fields of a stored record that still change; null where any does.
  changeable text[],
  -- Those that never change.
  lasting text[] not null default '{}'
);
