-- Whoever knows the name of a topic may listen, so it is a secret of the store's own devices.
create table private.salon_topics (
  tenant_id text primary key references public.tenants (id),
  topic text not null default 'salon:' || replace(gen_random_uuid()::text, '-', '')
);
