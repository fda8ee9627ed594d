-- A list of the base catalogue says which items have a photo; the photos themselves are fetched one by one.
alter table public.catalog_pack_items
  add column has_image boolean not null generated always as (coalesce(image, '') <> '') stored;
