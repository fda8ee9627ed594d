-- The roles of a hosted instance. Every request runs as one of them.
do $$
declare
  remedy text := format('alter role %I createrole', current_user);
  needed text;
begin
  foreach needed in array '{anon,authenticated}'::text[] loop
    begin
      if not exists (select from pg_roles where rolname = needed) then
        execute format('create role %I nologin', needed);
      end if;
      remedy := format('grant anon, authenticated to %I', current_user);
      -- Also to a member: from PostgreSQL 16 on, whoever made a role is one, and still may not become it.
      execute format('grant %I to current_user', needed);
    exception when insufficient_privilege then -- somebody else may have granted it
    end;
    begin
      execute format('set local role %I', needed);
      reset role;
    exception when insufficient_privilege or invalid_parameter_value then
      raise exception 'The role of DATABASE_URL lacks a right. Let a superuser of PostgreSQL run "%", and start again.', remedy;
    end;
  end loop;
end $$;

-- Nobody else may look into this database, and nobody may create things in it through a request.
revoke create on schema public from public;
grant usage on schema public to anon, authenticated;
