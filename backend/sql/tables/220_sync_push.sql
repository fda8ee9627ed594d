create type private.push_caller as (
  device_id text,
  stores text[],
  -- The store of a waiter's phone, which may push only what waiters write.
  waiter_store text
);

create table private.push_numbers (
  device_id text primary key,
  last_number bigint not null,
  handled_at timestamptz not null
);
