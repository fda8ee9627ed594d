-- Later steps make indexes on these, which take nothing long. No device writes such ids and amounts, but a single one would
-- keep the server from its update.
do $$
begin
  delete from public.sync_records
  where entity in ('orderLines', 'kitchenTickets', 'openOrders', 'saleCancellations', 'paymentMethodChanges',
      'cashMovements', 'approvalRequests', 'serviceOrderEvents')
    and pg_column_size(data) > 2000 and greatest(
      octet_length(data ->> 'orderId'), octet_length(data ->> 'replacesLineId'), octet_length(data ->> 'openedAt'),
      octet_length(data ->> 'saleId'), octet_length(data ->> 'shiftId'), octet_length(data ->> 'creditNoteSeries'),
      octet_length(data #>> '{payload,saleId}'), octet_length(data #>> '{payload,shiftId}'),
      octet_length(data #>> '{payload,photoId}'), octet_length(data #>> '{payload,initialCash}')) > 1000;
  if found then
    -- A new index also holds what was deleted in the same transaction, unless the table begins anew.
    create temporary table kept on commit drop as table public.sync_records;
    truncate public.sync_records;
    insert into public.sync_records table kept;
  end if;
end $$;
