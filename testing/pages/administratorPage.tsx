// What an administrator answers on a device of his own, as it reaches this till: open it beside the cashier's page.
import "#app/theme.css";
import { useLiveQuery } from "dexie-react-hooks";
import { createRoot } from "react-dom/client";
import { ApprovalsService } from "#access/approvals/approvalsService";
import { ActionButton } from "#app/widgets/ActionButton";
import { betweenShifts } from "#cash/refundMovementRules";
import { localDb } from "#core/db/localDatabase";
import { generateUuid } from "#core/uuid";
import { testStoreId, testUser } from "../records";

const approvals = new ApprovalsService(localDb, () => "office");
const admin = testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" });

function AdministratorPage() {
  const requests = useLiveQuery(() => approvals.getPendingRequests([testStoreId])) ?? [];
  const decide = (requestId: string, approve: boolean) =>
    void approvals.decideRequest({ requestId, approve, admin, note: "Cuente otra vez" });
  return (
    <>
      {requests.map(({ id, summary }) => (
        <p key={id}>
          {summary}
          <ActionButton label="Aprobar" onClick={() => decide(id, true)} />
          <ActionButton label="Rechazar" onClick={() => decide(id, false)} />
        </p>
      ))}
      <ActionButton label="Devolver S/ 10 de ayer" onClick={() => void refund(10)} />
      <ActionButton label="Devolver $ 5 de ayer" onClick={() => void refund(0, 5)} />
    </>
  );
}

/** A sale of the last shift is voided: its money leaves the closed drawer. */
const refund = (amount: number, amountUSD = 0) =>
  localDb.cashMovements.add({
    ...{ id: generateUuid(), tenantId: testStoreId, shiftId: betweenShifts, type: "OUT" },
    ...{ cashierId: "user-1", cashierName: "Rosa Quispe", authorizedBy: admin.name },
    ...{ amount, amountUSD, reason: "OTRO", createdAt: new Date().toISOString() },
  });

const root = document.getElementById("root");
if (root) createRoot(root).render(<AdministratorPage />);
