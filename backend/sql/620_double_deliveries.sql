-- Of two tills that closed a repair, the second one takes back what it had used for it: its parts and their entries.

-- Stores go with all they hold by procedures of their own.
create or replace function private.may_be_deleted(p_stored public.sync_records) returns boolean
language plpgsql stable as $$
begin
  return case
    when p_stored.entity = 'stockAdjustments' and p_stored.data ? 'serviceOrderId' then exists (
      select from public.sync_records
      where tenant_id = p_stored.tenant_id and entity = 'serviceOrders'
        and id = p_stored.data ->> 'serviceOrderId' and data ? 'closedAt'
        and data ->> 'deliveredAt' is distinct from p_stored.data ->> 'createdAt')
    when p_stored.entity in ('sales', 'saleItems', 'cashShifts', 'cashMovements',
      'customerPayments', 'paymentMethodChanges', 'approvalRequests', 'purchaseReceipts', 'stockAdjustments',
      'physicalInventorySessions', 'productionRuns', 'storeTransfers') then false
    when p_stored.entity = 'customers' then private.debt_of(p_stored.data) = 0
    -- Of two tills that voided a sale, the second one takes its own record back.
    when p_stored.entity = 'saleCancellations' then not exists (
      select from public.sync_records
      where tenant_id = p_stored.tenant_id and entity = 'sales'
        and id = p_stored.data ->> 'saleId'
        and data ->> 'cancelledAt' = p_stored.data ->> 'cancelledAt')
    else true
  end;
end $$;
