-- One computer has an identity for each of its businesses. The first one vouched for the others.
create table private.vouched_devices (
  device_digest bytea primary key,
  vouched_by bytea not null
);

create index vouched_devices_by on private.vouched_devices (vouched_by);

create index terminals_digest on public.terminals (secret_digest);

-- Null for sign-ins that began before this was noted; they last a day.
alter table private.remote_admin_sessions add column device_digest bytea;
