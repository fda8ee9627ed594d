-- One for each store, itself sealed under a file of the server's. It never changes, or the codes of before stay shut.
create table private.unlock_keys (
  tenant_id text primary key references public.tenants (id),
  key_id text not null,
  sealed_key text not null
);
