-- What a new record must have. functions/needed_fields.sql fills it.
create table private.needed_fields (
  entity text not null,
  -- Where it stands in the record, such as "items[*].productId", and in which field of it.
  path text not null,
  field text not null,
  lacks jsonpath not null,
  primary key (entity, path)
);
