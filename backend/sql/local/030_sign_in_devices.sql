-- On which device each sign-in was made: those of a stolen one are ended.
alter table auth.sessions add column device_digest bytea;
create index sessions_device on auth.sessions (device_digest);

create function auth.end_sign_ins(p_devices bytea[], p_except text) returns void
language sql as $$
  delete from auth.sessions
  where device_digest = any (p_devices) and id is distinct from p_except
$$;

-- A code says whose an address is, never which password was meant: a stranger may have asked for it.
alter table auth.codes drop column password_hash;
