// A shift from its opening to its report, on the browser's own database. ?rol=ADMIN opens as an administrator,
// ?dolares at a store that takes them; ?vacio has no earlier close. A second tab answers requests.
import "#app/theme.css";
import { useLiveQuery } from "dexie-react-hooks";
import { StrictMode, useState } from "react";
import { createRoot } from "react-dom/client";
import { ApprovalsService } from "#access/approvals/approvalsService";
import { SessionContext } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { toDenominationCount } from "#cash/denominationData";
import { ShiftService } from "#cash/shiftService";
import { localDb } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import type { UserRole } from "#core/db/records/user";
import { CloseShiftModal } from "../../src/cash/closing/CloseShiftModal";
import { OpenShiftModal } from "../../src/cash/opening/OpenShiftModal";
import { ShiftAuditScreen } from "../../src/cash/shiftAudit/ShiftAuditScreen";
import { ShiftReportReceiptModal } from "../../src/cash/zReport/ShiftReportReceiptModal";
import { testSale, testSaleItem, testShift, testStoreId, testTenant, testUser } from "../records";

/**
 * Every write on this page goes to the same `localDb` that the live queries below read, so the
 * page follows the shift without passing results around by hand.
 */
const shifts = new ShiftService(localDb);
/**
 * `till-1` is also the terminal that opens the shift below, so requests and shift belong to one
 * till. Nothing needs to be told of a change in the queue: the live query on pending requests
 * notices it.
 */
const approvals = new ApprovalsService(localDb, () => "till-1", { notifyQueueChanged() {} });

const settings = new URLSearchParams(location.search);
/**
 * The cast checks nothing, so `rol` has to be spelled exactly as `UserRole` has it, in capitals.
 */
const role = (settings.get("rol") ?? "CASHIER") as UserRole;
/**
 * She keeps the id `user-1` from `testUser`, which is also the cashier of `testShift`. That makes
 * `lastClose` her own earlier shift, whichever role the page gives her.
 */
const rosa = testUser({ role });
const admin = testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" });
const store = testTenant({
  address: "Jr. Unión 120",
  city: "Lima",
  enableDualCurrency: settings.has("dolares"),
});
const isReadOnly = settings.has("lectura");
/**
 * Built once, outside the component: an object made anew on each render would make everything that
 * reads the context render again.
 */
const session = { user: rosa, storeId: testStoreId, store, stores: [store], isReadOnly };

/**
 * The denominations add up to the counted cash: 50 + 3×20 + 4×5 + 3×2 + 2×1 + 0.50 = 138.50.
 * Change one and the other has to follow.
 */
const lastClose = testShift({
  id: "yesterday",
  status: "CLOSED",
  closedAt: "2026-07-01T23:10:00.000Z",
  actualCash: 138.5,
  actualCashUSD: 5,
  denominations: toDenominationCount({ b50: 1, b20: 3, s5: 4, s2: 3, s1: 2, c50: 1 }),
});

/** A morning: cash with change, Yape, card, both, dollars, and one that was voided. */
function salesOfMorning(shift: CashShift): Sale[] {
  // The method doubles as the payment's id, so a sale made with this can hold each method once.
  const paid = (method: "CASH" | "YAPE" | "CARD", amount: number) => ({
    id: method,
    method,
    amount,
  });
  // Payments less change give each total: 20 − 1.50 = 18.50, and 10 + 17.80 = 27.80. Leaving out
  // the voided sale and the dollars, cash is 28.50, Yape 62.90 and card 318.60, together 410.00.
  // The dollar sale keeps its total in soles: 10 × 3.75 = 37.50.
  const sold: Partial<Sale>[] = [
    { totalAmount: 18.5, payments: [paid("CASH", 20)], changePEN: 1.5 },
    { totalAmount: 45.1, paymentMethod: "YAPE", payments: [paid("YAPE", 45.1)] },
    {
      totalAmount: 318.6,
      documentType: "FACTURA",
      series: "F001",
      paymentMethod: "CARD",
      payments: [paid("CARD", 318.6)],
      customerBusinessName: "Comercial Andina SAC",
      customerDocumentNumber: "20512345678",
    },
    {
      totalAmount: 27.8,
      paymentMethod: "MIXED",
      payments: [paid("CASH", 10), paid("YAPE", 17.8)],
    },
    { totalAmount: 9, status: "CANCELLED" },
    ...(settings.has("dolares")
      ? [
          {
            totalAmount: 37.5,
            currency: "USD",
            exchangeRate: 3.75,
            payments: [paid("CASH", 10)],
          } as const,
        ]
      : []),
  ];
  // `fields` comes last so that each case wins over the defaults. Sales are numbered from 478 and
  // stand a minute apart, starting now, so their order is clear. Index 2, the factura, gets a
  // third item; moving the cases around moves that item to another sale.
  return sold.map((fields, index) =>
    testSale({
      id: `sale-${index}`,
      shiftId: shift.id,
      correlative: 478 + index,
      createdAt: new Date(Date.now() + index * 60_000).toISOString(),
      items: [
        testSaleItem(),
        testSaleItem({ id: "b", quantity: 6, productName: "Pan francés" }),
        ...(index === 2 ? [testSaleItem({ id: "c", productName: "Torta de chocolate x12" })] : []),
      ],
      ...fields,
    }),
  );
}

/**
 * Whether there is an active shift decides what shows: the audit screen and the closing modal, or
 * the button that opens one. Opening and closing write to the database, and the live query then
 * swaps the view.
 */
function ShiftPage() {
  // One value for both modals, so they can't be open at once.
  const [dialog, setDialog] = useState<"open" | "close" | null>(null);
  const [declared, setDeclared] = useState<{ yape: number; card: number } | null>(null);
  // The closed shift is kept apart from `shift`, so the report doesn't depend on what the live
  // query gives once the shift is closed.
  const [report, setReport] = useState<CashShift | null>(null);
  // It is `undefined` until the first answer, so the button for opening can show for a moment even
  // when a shift is open.
  const shift = useLiveQuery(() => shifts.getActiveShift(testStoreId, rosa));
  const sales = useLiveQuery(() => localDb.sales.toArray()) ?? [];
  const reference = useLiveQuery(() => shifts.getOpeningReference(testStoreId, rosa.id));

  // Dexie's live queries also run again after writes from other tabs of the same browser, so a
  // request made in one tab turns up in the other without a reload.
  const requests = useLiveQuery(() => approvals.getPendingRequests([testStoreId])) ?? [];

  return (
    <SessionContext value={session}>
      {requests.map((request) => (
        <p key={request.id}>
          {request.summary}
          {["Aprobar", "Rechazar"].map((label) => (
            <ActionButton
              key={label}
              label={label}
              onClick={() =>
                approvals.decideRequest({
                  requestId: request.id,
                  approve: label === "Aprobar",
                  admin,
                  note: "Cuente otra vez",
                })
              }
            />
          ))}
        </p>
      ))}
      {shift ? (
        <ShiftAuditScreen
          shifts={shifts}
          shift={shift}
          sales={sales}
          onBackToPos={() => {}}
          onRequestCloseShift={(yape, card) => {
            // React applies both updates in one render, so the modal opens with the declared
            // amounts already in place.
            setDeclared({ yape, card });
            setDialog("close");
          }}
          onRequestCashMovement={() => {}}
          onRequestChangePayment={() => {}}
          onReprintSale={() => {}}
        />
      ) : (
        <ActionButton label="Abrir turno" onClick={() => setDialog("open")} />
      )}
      {shift && (
        <ActionButton
          label="Cerrar sin arqueo"
          variant="secondary"
          onClick={() => {
            // Forgets what an earlier audit declared; otherwise those amounts would go to the
            // modal as its initial ones.
            setDeclared(null);
            setDialog("close");
          }}
        />
      )}
      <OpenShiftModal
        approvals={approvals}
        isOpen={dialog === "open"}
        terminalId="till-1"
        terminalName="Caja 1"
        openingReference={(dialog === "open" && reference) || null}
        onClose={() => setDialog(null)}
        onConfirmOpen={async (fund) => {
          // `fund` is spread last, so whatever the modal hands over wins over the fields above. If
          // opening fails, no sales are written and the dialog stays open.
          const opened = await shifts.openShift({
            tenantId: testStoreId,
            terminalId: "till-1",
            terminalName: "Caja 1",
            cashierId: rosa.id,
            cashierName: rosa.name,
            cashierRole: rosa.role,
            ...fund,
          });
          // The sales need the id of the opened shift, so they come after it. Their own ids repeat
          // with each opening: `bulkPut` replaces the previous morning, where `bulkAdd` would fail
          // on the duplicates.
          await localDb.sales.bulkPut(salesOfMorning(opened));
          setDialog(null);
        }}
      />
      {shift && (
        <CloseShiftModal
          shifts={shifts}
          isOpen={dialog === "close"}
          shift={shift}
          initialActualYape={declared?.yape}
          initialActualCard={declared?.card}
          onClose={() => setDialog(null)}
          onConfirmClose={async (count) => {
            // The report appears and the dialog closes only after `closeShift` succeeds; if it
            // throws, the dialog stays for another try.
            setReport(await shifts.closeShift(shift, count));
            setDialog(null);
          }}
        />
      )}
      {report && <ShiftReportReceiptModal isOpen shift={report} onClose={() => setReport(null)} />}
    </SessionContext>
  );
}

const root = document.getElementById("root");
if (!root) throw new Error("The page has no root element.");
// Both records are awaited before the first render, so the queries find them at once. `put` lets
// the page be reloaded on the same database, where `add` would fail on an id that is already
// there.
await localDb.tenants.put(store);
if (!settings.has("vacio")) await localDb.cashShifts.put(lastClose);
createRoot(root).render(
  <StrictMode>
    <ShiftPage />
  </StrictMode>,
);
