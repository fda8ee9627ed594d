-- What a field must be, whoever sends it. Kitchen screens, floor plans and the settling of accounts read many records at
-- once: one that they can't read would stop them all.

-- Refuses what no device writes. A wrong value that is stored already goes on travelling: whoever changes something else
-- can't mend it.
create function private.check_shape(p_pushed private.pushed_row) returns void
language plpgsql stable as $$
declare
  wrong text[] := private.misshapen_fields(p_pushed.entity, p_pushed.data);
  stored jsonb;
begin
  if wrong = '{}' then
    return;
  end if;
  stored := (private.find_record(p_pushed.tenant_id, p_pushed.entity, p_pushed.id)).data;
  if private.pick_fields(stored, wrong) <> private.pick_fields(p_pushed.data, wrong) then
    raise exception 'Este registro no se puede leer: % no es lo que debe ser.', array_to_string(wrong, ', ');
  end if;
end $$;

create function private.misshapen_fields(p_entity text, p_data jsonb) returns text[]
language plpgsql immutable as $$
begin
  return array(
    select field from (values
      ('kitchenTickets', 'texts', '{lineIds,readyLineIds}'::text[]),
      ('kitchenTickets', 'string', '{orderId,stationId,label,sentBy,sentAt}'),
      ('orderLines', 'string', '{orderId,productId,productName,note,kitchenStatus,sentAt,createdBy,createdAt,
        replacesLineId,saleId,voidedAt}'),
      ('orderLines', 'amount', '{quantity,unitPriceCents,replacedQuantity}'),
      ('orderLines', 'array', '{modifiers,comboParts}'),
      ('orderLines', 'texts', '{extraSaleIds,releasedSaleIds}'),
      ('openOrders', 'string', '{type,tableId,waiterId,waiterName,status,openedAt,closedAt,mergedInto}'),
      ('openOrders', 'amount', '{guests,orderNumber}'),
      ('orderEvents', 'string', '{orderId,kind,at}'),
      ('orderEvents', 'object', '{payload}'),
      ('diningTables', 'string', '{areaId,label,shape,joinGroupId}'),
      ('soldOutItems', 'string', '{productId}'),
      ('cashMovements', 'amount', '{amount,amountUSD}'),
      ('saleCancellations', 'string', '{saleId,cashierName,cancelledAt}'),
      ('saleCancellations', 'amount', '{refundAmount}'),
      ('paymentMethodChanges', 'string', '{saleId,cashierName,changedAt}'),
      ('paymentMethodChanges', 'amount', '{amount}')
    ) as shapes (entity, shape, fields), unnest(fields) as field
    where entity = p_entity and p_data ? field and not private.has_shape(p_data -> field, shape));
end $$;

-- "texts" is a list of them, and an "amount" no number below zero.
create function private.has_shape(p_value jsonb, p_shape text) returns boolean
language plpgsql immutable as $$
begin
  return case p_shape
    when 'texts' then jsonb_typeof(p_value) = 'array' and not p_value @? '$[*] ? (@.type() != "string")'
    when 'amount' then jsonb_typeof(p_value) = 'number' and p_value::numeric >= 0
    else jsonb_typeof(p_value) = p_shape end;
end $$;
