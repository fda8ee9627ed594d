create index sync_records_open_numbers on public.sync_records (tenant_id)
  where entity = 'openOrders' and data ? 'orderNumber' and data ->> 'status' in ('OPEN', 'BILL_REQUESTED');
