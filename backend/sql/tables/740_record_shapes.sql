-- What a field of a record must be. functions/record_shapes.sql fills it and explains it.
create table private.record_shapes (
  entity text not null,
  -- The field of the record, and in it the value that the condition is about.
  field text not null,
  path text not null,
  -- No record of the kind goes without it.
  is_needed boolean not null,
  -- True of a record where that value is something else.
  wrong jsonpath not null,
  primary key (entity, path)
);
