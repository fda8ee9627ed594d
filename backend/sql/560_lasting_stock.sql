-- What became of the goods can't be taken back either, and a trial takes no series away from a real business.

-- Stores go with all they hold by procedures of their own.
create or replace function private.may_be_deleted(p_stored public.sync_records) returns boolean
language plpgsql stable as $$
begin
  return case
    when p_stored.entity in ('sales', 'saleItems', 'cashShifts', 'cashMovements',
      'customerPayments', 'paymentMethodChanges', 'approvalRequests', 'purchaseReceipts', 'stockAdjustments',
      'physicalInventorySessions', 'productionRuns') then false
    -- Of two tills that voided a sale, the second one takes its own record back.
    when p_stored.entity = 'saleCancellations' then not exists (
      select from public.sync_records
      where tenant_id = p_stored.tenant_id and entity = 'sales'
        and id = p_stored.data ->> 'saleId'
        and data ->> 'cancelledAt' = p_stored.data ->> 'cancelledAt')
    else true
  end;
end $$;

-- The fields of a stored record that nobody changes any more.
create or replace function private.lasting_fields(p_stored public.sync_records, p_sent jsonb) returns text[]
language plpgsql stable as $$
declare
  changeable text[];
begin
  if p_stored.entity = 'sales' then
    return '{series,correlative,createdAt,cashierId,shiftId,subtotalAmount,taxAmount,totalAmount,currency,
      exchangeRate,amountPaidPEN,amountPaidUSD,items,customerId,creditLimitApprovedById,creditLimitApprovedByName}';
  end if;
  changeable := case
    when p_stored.entity in ('saleItems', 'cashMovements', 'customerPayments', 'paymentMethodChanges', 'purchaseReceipts',
      'stockAdjustments', 'physicalInventorySessions', 'productionRuns') then '{}'
    when p_stored.entity = 'saleCancellations' then
      '{creditNoteSeries,creditNoteCorrelative,creditNoteStatus,creditNoteHash,creditNoteCdrDescription}'
    when p_stored.entity = 'approvalRequests' then
      '{status,decidedById,decidedByName,decidedAt,decisionNote,appliedAt,applyError}'
    -- Sales that arrive late and corrections still move its totals, but never what was counted.
    when p_stored.entity = 'cashShifts' and p_stored.data ->> 'status' = 'CLOSED' then
      array(select field from private.merge_rules where entity = 'cashShifts' and rule = 'TOTAL')
  end;
  return case when changeable is null then '{}' else array(
    select jsonb_object_keys(p_stored.data || p_sent) except select unnest(changeable)) end;
end $$;

-- The RUC under which a store issues its documents, else its business: no series may repeat in it. A trial may name any
-- RUC, so it shares series with nobody.
create or replace function private.issuer_of(p_tenant_id text) returns text
language sql stable as $$
  select case when main.is_sandbox then main.id
    else coalesce(nullif(btrim(store.tax_id), ''), nullif(btrim(main.tax_id), ''), main.id) end
  from public.tenants store
  join public.tenants main on main.id = coalesce(store.parent_tenant_id, store.id)
  where store.id = p_tenant_id
$$;
