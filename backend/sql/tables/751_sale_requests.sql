-- Who voids or corrects a sale in somebody's name has his answer to a request for that sale.
create index sync_records_sale_requests on public.sync_records (tenant_id, (data #> '{payload,saleId}'))
  where entity = 'approvalRequests' and data ->> 'action' in ('CANCEL_SALE', 'CHANGE_PAYMENT');
