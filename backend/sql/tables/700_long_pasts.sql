-- What a count looks for among the moves of a product that was sold for years: those after it.
create index stock_moves_times on private.stock_moves (tenant_id, entity, id, moved_at);

create index stock_moves_known_counts on private.stock_moves (tenant_id, entity, id, known_count);

-- A new device asks how many records of each kind there are.
create index sync_records_live on public.sync_records (tenant_id, entity) where deleted_at is null;

-- What a change of a sale must have beside it: the record of who voided or corrected it.
create index sync_records_sale_notes on public.sync_records (tenant_id, (data ->> 'saleId'))
  where entity in ('saleCancellations', 'paymentMethodChanges');

-- Cash that was taken out is compared with what was allowed in its shift.
create index sync_records_shift_movements on public.sync_records (tenant_id, (data -> 'shiftId'))
  where entity = 'cashMovements';

create index sync_records_shift_withdrawals on public.sync_records (tenant_id, (data #> '{payload,shiftId}'))
  where entity = 'approvalRequests' and data ->> 'action' = 'CASH_WITHDRAWAL';
