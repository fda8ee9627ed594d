/*
 * Shows the business details that go on tickets and invoices and lets them be edited. Every text
 * field shows the form's values and hands its edits to change as they are typed, so this card
 * keeps no state and saves nothing itself. The tenant record is only read: it decides whether the
 * legal name is asked for, goes into the trade name rule, and supplies the IGV schedule, which is
 * displayed without a way to edit it.
 */
import { FieldHeading } from "#app/widgets/Field";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { TextField } from "#app/widgets/TextField";
import type { Tenant } from "#core/db/records/tenant";
import { isLiveBilling } from "#einvoice/billingModeRules";
import { IgvScheduleView } from "#einvoice/IgvScheduleView";
import { igvEndingWarning, igvEndingWarningText } from "#einvoice/igvScheduleRules";
import styles from "./BusinessSettingsScreen.module.css";
import { withTradeName } from "./settingsFormRules";
import type { BusinessSettingsForm } from "./useBusinessSettingsForm";

interface CompanyDataSectionProps {
  form: BusinessSettingsForm;
  /**
   * Read beside the form's values: the legal name field appears by what this record says, not by
   * what is being typed.
   */
  store: Tenant;
}

/** Who sells, as every ticket says it. */
export function CompanyDataSection({ form: { values, change }, store }: CompanyDataSectionProps) {
  // The R.U.C. field drops everything that is not a digit before it cuts to 11 characters, so a
  // pasted "20-10007097-0" becomes "20100070970". Cutting first would let the dashes use up places
  // and lose the last digits. A shorter number passes through as typed.
  return (
    <SectionCard
      title="Datos de la empresa para tickets y facturas"
      subtitle="Estos datos salen impresos en cada comprobante. Un cambio aquí sí afecta la facturación"
    >
      <div className={styles.fields}>
        <div className={styles.pairs}>
          <TextField
            label="Nombre Comercial (sale en el ticket)"
            placeholder="ej: Panadería Santa Rosa"
            value={values.tradeName}
            onChange={(tradeName) => change(withTradeName(values, tradeName, store))}
          />
          {isLiveBilling(store) && (
            <TextField
              label="Razón Social Legal (Como figura en SUNAT, solo con RUC)"
              placeholder="ej: INVERSIONES SANTA ROSA S.A.C."
              value={values.businessName}
              onChange={(businessName) => change({ businessName })}
            />
          )}
          <TextField
            label="Número de R.U.C. (11 dígitos; sin RUC solo notas de venta)"
            placeholder="ej: 20100070970"
            inputMode="numeric"
            style={{ fontWeight: 700 }}
            value={values.taxId}
            onChange={(text) => change({ taxId: text.replace(/\D/g, "").slice(0, 11) })}
          />
          <TextField
            label="Dirección Fiscal / Local"
            placeholder="ej: Av. Los Próceres 450"
            value={values.address}
            onChange={(address) => change({ address })}
          />
          <TextField
            label="Ciudad / Distrito / País"
            placeholder="ej: Lima - Lima - Perú"
            value={values.city}
            onChange={(city) => change({ city })}
          />
        </div>
        <TextField
          label="Teléfonos de Contacto / Delivery"
          placeholder="ej: (01) 445-1234 / 987 654 321"
          value={values.phone}
          onChange={(phone) => change({ phone })}
        />
        <IgvRateBlock schedule={store.igvSchedule} />
      </div>
    </SectionCard>
  );
}

function IgvRateBlock({ schedule }: { schedule: Tenant["igvSchedule"] }) {
  // The clock is read on each render and no timer runs, so the warning can change only when the
  // card renders again. Without a warning no notice is drawn.
  const warning = igvEndingWarning(schedule, Date.now());
  return (
    <div className={styles.igv}>
      <FieldHeading title="Tasa de IGV" />
      <IgvScheduleView schedule={schedule} />
      {warning && <Notice variant="warning">{igvEndingWarningText(warning)}</Notice>}
      <p className={styles.hint}>Para cambiarla, escriba a soporte de Zelto.</p>
    </div>
  );
}
