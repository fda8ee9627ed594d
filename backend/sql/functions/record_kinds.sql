-- Every kind of record that the server keeps, and what holds for it. A kind that isn't here is refused.
--   KEPT                 Nobody deletes one. "may_be_deleted" knows the exceptions.
--   DELETION_LOGGED      The platform's log tells who deleted one.
--   SHARED               At a main store, it belongs to every store of the business.
--   STOCK                Has a stock, which moves and is counted.
--   SALON                The other devices of the salon hear of it at once.
--   OF_A_SHIFT           Money of a shift. A waiter's phone that was a till before still brings that of its own shifts.
--   WAITERS_READ         Waiters' phones get it; with _RECENT only what changed in the last 30 days.
--   WAITERS_WRITE        They send it, too.
delete from private.record_kinds;

insert into private.record_kinds (entity, traits) values
  ('tenants', '{KEPT,WAITERS_READ}'), -- stores go with all they hold by procedures of their own
  ('users', '{DELETION_LOGGED,WAITERS_READ}'),
  ('salesGoals', '{DELETION_LOGGED}'),
  ('products', '{DELETION_LOGGED,STOCK,WAITERS_READ}'),
  ('rawMaterials', '{DELETION_LOGGED,STOCK}'),
  ('recipes', '{DELETION_LOGGED}'),
  ('recipeIngredients', '{}'),
  ('suppliers', '{KEPT,SHARED}'),
  ('supplierProductAliases', '{SHARED}'),
  ('purchaseOrders', '{KEPT,SHARED}'),
  ('customers', '{KEPT}'),
  ('diningAreas', '{SALON,WAITERS_READ}'),
  ('diningTables', '{KEPT,SALON,WAITERS_READ,WAITERS_WRITE}'),
  ('floorDecor', '{SALON,WAITERS_READ}'),
  ('stations', '{SALON,WAITERS_READ}'),
  ('modifierGroups', '{SALON,WAITERS_READ}'),
  ('soldOutItems', '{SALON,WAITERS_READ,WAITERS_WRITE}'),
  ('openOrders', '{KEPT,SALON,WAITERS_READ_RECENT,WAITERS_WRITE}'),
  ('kitchenTickets', '{KEPT,SALON,WAITERS_READ_RECENT,WAITERS_WRITE}'),
  ('serviceOrders', '{KEPT}');

-- Of these, a few fields never change once the record is stored. Nobody changes a line of an account or of a repair: he
-- voids it, and another one comes in its place.
insert into private.record_kinds (entity, traits, lasting) values
  ('cashShifts', '{KEPT,OF_A_SHIFT}', '{openedAt,cashierId,initialCash,initialCashUSD,openingDenominations,
    openingExpectedCash,openingDifference,openingDifferenceUSD,openingDifferenceReason,openingDifferenceNotes,
    openingAuthorizedBy}'),
  ('orderLines', '{KEPT,SALON,WAITERS_READ_RECENT,WAITERS_WRITE}', '{productId,productName,unitPriceCents,modifiers,packagingId,
    unitsPerPackage,replacesLineId,createdBy,createdAt,deviceId}'),
  ('serviceOrderLines', '{KEPT}', '{orderId,kind,productId,description,quantity,unitPriceCents,discountCents,
    approvedFloorCents,replacesLineId,createdBy,createdAt,deviceId}');

-- These tell what happened: no other field than those named here ever changes.
insert into private.record_kinds (entity, traits, changeable) values
  ('sales', '{KEPT,OF_A_SHIFT}', private.void_fields() || private.payment_fields() || '{isOfflineSynced,receiptToken,
    isSimulation,isTestDocument,sunatStatus,sunatHash,sunatQrData,sunatCdrResponseCode,sunatCdrDescription,
    sunatSentAt,xmlContent,cdrContent}'),
  ('saleItems', '{KEPT,OF_A_SHIFT}', '{}'),
  ('saleCancellations', '{OF_A_SHIFT}',
    '{creditNoteSeries,creditNoteCorrelative,creditNoteStatus,creditNoteHash,creditNoteCdrDescription}'),
  ('paymentMethodChanges', '{KEPT,OF_A_SHIFT}', '{}'),
  ('cashMovements', '{KEPT,OF_A_SHIFT}', '{}'),
  ('customerPayments', '{KEPT}', '{}'),
  ('approvalRequests', '{KEPT,WAITERS_READ,WAITERS_WRITE}',
    '{status,decidedById,decidedByName,decidedAt,decisionNote,appliedAt,applyError}'),
  ('purchaseReceipts', '{KEPT}', '{invoice}'),
  ('stockAdjustments', '{KEPT}', '{}'),
  ('physicalInventorySessions', '{KEPT,SHARED}', '{}'),
  ('storeTransfers', '{KEPT,SHARED}',
    '{status,items,receivedByUserId,receivedByUserName,receivedAt,destinationNotes,cancelledAt}'),
  ('productionRuns', '{KEPT}', '{}'),
  ('packMoves', '{KEPT}', '{}'),
  ('orderEvents', '{KEPT,SALON,WAITERS_READ_RECENT,WAITERS_WRITE}', '{}'),
  ('serviceOrderEvents', '{KEPT}', '{}');

create function private.has_trait(p_entity text, p_trait text) returns boolean
language plpgsql stable as $$
begin
  return exists (select from private.record_kinds where entity = p_entity and p_trait = any (traits));
end $$;
