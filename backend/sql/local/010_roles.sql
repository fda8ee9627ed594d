-- The roles of a hosted instance. Every request runs as one of them.
do $$
begin
  if not exists (select from pg_roles where rolname = 'anon') then
    create role anon nologin;
  end if;
  if not exists (select from pg_roles where rolname = 'authenticated') then
    create role authenticated nologin;
  end if;
  if not pg_has_role('anon', 'member') then
    grant anon to current_user;
  end if;
  if not pg_has_role('authenticated', 'member') then
    grant authenticated to current_user;
  end if;
end $$;

-- Nobody else may look into this database, and nobody may create things in it through a request.
revoke create on schema public from public;
grant usage on schema public to anon, authenticated;
