import { ArrowLeftRight, Calculator } from "lucide-react";
import { use, useState } from "react";
import { hasModulePermission } from "#admin/modules/modulePermissionRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { useUnloadWarning } from "#app/widgets/useUnloadWarning";
import { useTypedMark } from "#app/widgets/useUnsavedDialog";
import { formatTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { SaleDetailDrawer } from "#pos/sales/detail/SaleDetailDrawer";
import {
  CashClosingExportButton,
  CashMovementsExportButton,
} from "../audit/CashAuditExportButtons";
import { ShiftCreditSection } from "../ShiftCreditSection";
import { ShiftPartsSection } from "../ShiftPartsSection";
import { type DeclaredTotals, shiftFiguresOf } from "../shiftFigureRules";
import type { ShiftService } from "../shiftService";
import { declaredTotals, useDigitalDeclarations } from "../useDigitalDeclarations";
import { useShiftTotals } from "../useShiftTotals";
import { ShiftReconciliationPanel } from "./ShiftReconciliationPanel";
import { ShiftSalesTable } from "./ShiftSalesTable";
import { salesOfShift } from "./shiftSalesRules";

interface ShiftAuditScreenProps {
  shifts: ShiftService;
  /** The open one. */
  shift: CashShift;
  /** All sales of the store. */
  sales: readonly Sale[];
  onBackToPos: () => void;
  backButtonLabel?: string | undefined;
  onRequestCloseShift: (declared: DeclaredTotals) => void;
  onRequestCashMovement: () => void;
  onRequestChangePayment: (sale: Sale) => void;
  onReprintSale: (sale: Sale) => void;
  /** For who may look into the audit. */
  canExportClosings?: boolean | undefined;
}

/** Where a cashier checks the shift before it is closed. */
export function ShiftAuditScreen(props: ShiftAuditScreenProps) {
  const { shift, sales, onReprintSale } = props;
  const { user, store, isReadOnly } = useSession();
  const shell = use(ShellHeaderContext); // names the module and leads back already
  const figures = shiftFiguresOf(shift, useShiftTotals(props.shifts, shift));
  const declarations = useDigitalDeclarations(`audit.${shift.id}`, figures.digital);
  const { isTyped, noteInput } = useTypedMark();
  useUnloadWarning(isTyped);
  const [openSaleId, setOpenSaleId] = useState<SaleId | null>(null);
  const openSale = openSaleId && sales.find(({ id }) => id === openSaleId);
  const facts = [
    workplaceDisplayName(store, ""),
    `Cajero: ${shift.cashierName || user.name}`,
    `Apertura: ${formatTime(shift.openedAt)}`,
    `Fondo inicial: ${moneyText(figures.PEN.fund)}`,
  ];

  const countAndClose = () => props.onRequestCloseShift(declaredTotals(declarations));

  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Arqueo y cuadre de caja"}
        subtitle={facts.filter(Boolean).join(" · ")}
        onBack={props.onBackToPos}
        backLabel={shell ? undefined : (props.backButtonLabel ?? "Volver al POS")}
        badge="Turno abierto"
        isReadOnly={isReadOnly}
        actions={
          <>
            {props.canExportClosings && (
              <>
                <CashClosingExportButton />
                <CashMovementsExportButton />
              </>
            )}
            {hasModulePermission(user, "CASH_MOVEMENT") && (
              <ActionButton
                label="Retiro / Entrada"
                icon={ArrowLeftRight}
                variant="secondary"
                onClick={props.onRequestCashMovement}
              />
            )}
            <ActionButton
              label="Contar efectivo y cerrar caja"
              icon={Calculator}
              onClick={countAndClose}
            />
          </>
        }
      />
      <div onInput={noteInput}>
        <ShiftReconciliationPanel
          shift={shift}
          figures={figures}
          declarations={declarations}
          onCountAndClose={countAndClose}
        />
      </div>
      <ShiftPartsSection shift={shift} />
      <ShiftCreditSection shift={shift} creditSales={figures.creditOwed} />
      <ShiftSalesTable
        shift={shift}
        sales={salesOfShift(sales, shift)}
        onOpen={(sale) => setOpenSaleId(sale.id)}
        onReprint={onReprintSale}
        onChangePayment={isReadOnly ? undefined : props.onRequestChangePayment}
      />
      {openSale && (
        <SaleDetailDrawer
          sale={openSale}
          onClose={() => setOpenSaleId(null)}
          onReprintSale={onReprintSale}
        />
      )}
    </PageContainer>
  );
}
