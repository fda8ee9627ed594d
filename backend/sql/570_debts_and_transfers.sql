-- What customers owe and what stores sent each other can't be made to vanish, and nobody is led into another business.

create function private.debt_of(p_customer jsonb) returns numeric
language sql immutable as $$
  select case when jsonb_typeof(p_customer -> 'currentBalance') = 'number'
    then greatest((p_customer ->> 'currentBalance')::numeric, 0) else 0 end
$$;

-- Stores go with all they hold by procedures of their own.
create or replace function private.may_be_deleted(p_stored public.sync_records) returns boolean
language plpgsql stable as $$
begin
  return case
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
    -- A reception beats a cancellation, and nothing beats a reception.
    when p_stored.entity = 'storeTransfers' and p_stored.data ->> 'status' in ('RECIBIDO', 'DISCREPANCIA') then '{}'
    when p_stored.entity = 'storeTransfers' then
      '{status,items,receivedByUserId,receivedByUserName,receivedAt,destinationNotes,cancelledAt}'
    -- Sales that arrive late and corrections still move its totals, but never what was counted.
    when p_stored.entity = 'cashShifts' and p_stored.data ->> 'status' = 'CLOSED' then
      array(select field from private.merge_rules where entity = 'cashShifts' and rule = 'TOTAL')
  end;
  return case when changeable is null then '{}' else array(
    select jsonb_object_keys(p_stored.data || p_sent) except select unnest(changeable)) end;
end $$;

-- A till where no manager's account is signed in gives nobody another password. A goal is changed, moved and deleted
-- by who may set it where it stands.
create or replace function private.check_change(
  p_stored public.sync_records, p_before jsonb, p_after jsonb
) returns void language plpgsql stable as $$
begin
  if p_stored.entity = 'users' then
    perform private.check_staff_change(p_stored.tenant_id,
      case when p_stored.deleted_at is null then p_before end, p_after);
    if p_before is not null and p_after is not null and private.has_other_password(p_before, p_after)
        and not private.is_weak_hash(p_before) and private.caller_role(p_stored.tenant_id) is null then
      raise exception 'La nueva contraseña espera a que un administrador entre en este equipo.';
    end if;
  elsif p_stored.entity = 'salesGoals' then
    perform private.check_goal(p_stored.tenant_id, goal)
    from unnest(array[p_before, p_after]) as goal where goal is not null;
  end if;
end $$;

-- Names the business that the account enters: the device's own, else the one in which it has the most to say. Of
-- several the first one counts: a stranger's invitation, once accepted, takes nobody out of his own business.
create or replace function public.start_remote_admin_session() returns table (tenant_id text)
language plpgsql volatile security definer set search_path = '' as $$
declare
  business text;
begin
  perform private.require_account();
  if not private.is_caller_trusted() then
    raise exception 'Confirme primero este equipo con el código que llega a su correo.';
  end if;
  select m.tenant_id into business
  from public.tenant_members m join public.tenants s on s.id = m.tenant_id
  where m.account_id = private.caller_account() and s.closed_at is null
    and private.is_caller_trusted_in(m.tenant_id)
  order by m.tenant_id = private.business_root((private.caller_device()).tenant_id) desc nulls last,
    private.manager_rank(m.role) desc, m.created_at
  limit 1;
  if business is null then
    raise exception 'Solo un administrador del negocio puede entrar en este equipo.';
  end if;
  delete from private.remote_admin_sessions where expires_at < now();
  insert into private.remote_admin_sessions as r
    (session_id, account_id, tenant_id, expires_at, device_digest)
  values (private.claims() ->> 'session_id', private.caller_account(), business,
    now() + interval '24 hours', private.require_device_digest())
  on conflict (session_id) do update
    set tenant_id = excluded.tenant_id, expires_at = excluded.expires_at,
      device_digest = coalesce(r.device_digest, excluded.device_digest);
  return query select business;
end $$;
