-- Finds the sale behind a receipt's link. Anything else in that field is no token and stays out.
create index sync_records_receipt_token on public.sync_records ((data ->> 'receiptToken'))
  where entity = 'sales' and length(data ->> 'receiptToken') = 22;
