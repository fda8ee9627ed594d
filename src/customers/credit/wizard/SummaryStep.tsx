import { ApprovalCodeField } from "#access/approvals/flow/ApprovalCodeField";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { FormButtons } from "#app/widgets/FormButtons";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { moneyText } from "#core/db/money/soles";
import styles from "./SummaryStep.module.css";
import type { CreditSaleWizardState } from "./useCreditSaleWizard";

interface SummaryStepProps {
  wizard: CreditSaleWizardState;
  onRequestOpenShift: () => void;
}

export function SummaryStep({ wizard, onRequestOpenShift }: SummaryStepProps) {
  const { customer, form, check, needsCode, confirm } = wizard;
  const rows = [
    ["Cliente", customer?.name ?? form.name.trim().toUpperCase()],
    ["Comprobante", "Nota de venta"],
    ["Total del fiado", moneyText(wizard.total)],
    ["Debe hoy", moneyText(wizard.balance)],
    ...(wizard.inFavor > 0 ? [["A su favor", moneyText(wizard.inFavor)]] : []),
    ["Límite de crédito", moneyText(wizard.limit)],
  ];
  return (
    <>
      <SectionCard title="Resumen del fiado">
        <div className={styles.content}>
          <dl className={styles.rows}>
            {rows.map(([label, value]) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
            <div className={classNames(styles.result, !check.withinLimit && styles.over)}>
              <dt>Quedará debiendo</dt>
              <dd>{moneyText(check.newBalance)}</dd>
            </div>
          </dl>
          <div className={styles.conditions}>
            {!check.withinLimit && (
              <Notice variant="warning">
                Pasa el límite por {moneyText(check.overBy)}.{" "}
                {needsCode
                  ? "Pide a un administrador el código de 4 dígitos para continuar."
                  : "Como administrador o jefe de tienda puedes confirmarlo."}
              </Notice>
            )}
            {needsCode && <ApprovalCodeField code={wizard.code} onChange={wizard.setCode} />}
            {!wizard.hasShift && (
              <Notice
                variant="warning"
                action={
                  <ActionButton
                    label="Abrir turno"
                    variant="secondary"
                    size="sm"
                    onClick={onRequestOpenShift}
                  />
                }
              >
                El fiado entra al turno de caja: abre un turno para registrarlo.
              </Notice>
            )}
          </div>
        </div>
      </SectionCard>
      <FormButtons error={confirm.error}>
        <ActionButton
          label="Volver a cliente"
          variant="secondary"
          isBusy={confirm.isRunning}
          onClick={() => wizard.goTo(2)}
        />
        <ActionButton
          label={confirm.isRunning ? "Registrando..." : "Confirmar fiado"}
          disabled={!wizard.hasShift}
          isBusy={confirm.isRunning}
          onClick={confirm.run}
        />
      </FormButtons>
    </>
  );
}
