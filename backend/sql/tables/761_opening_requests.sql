-- The fund with which a drawer was opened is compared with what was allowed.
create index sync_records_opening_requests on public.sync_records (tenant_id, (data #> '{payload,initialCash}'))
  where entity = 'approvalRequests' and data ->> 'action' = 'OPENING_MISMATCH';
