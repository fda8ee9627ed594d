/*
 * Lays out the settings of one store and of this device as a single page. The sections inside the
 * form element edit the shared `form`, and the ticket preview draws from the same values, so it
 * shows edits before they are saved. Three actions save them: `saveAll` in the header,
 * `saveAppearance` halfway down, and `saveCompany` when the form is submitted. The cards after the
 * preview stand outside the form element, and the policy sections among them get
 * `onRefreshTenants` to report a save.
 */
import { type FormEvent, useEffect, useRef } from "react";
import { KioskModeSection } from "#access/kiosk/KioskModeSection";
import { useSession } from "#app/session";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { businessDisplayName } from "#app/widgets/displayNameRules";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { DirectPrinterCard } from "#documents/printers/DirectPrinterCard";
import { isDirectPrintAvailable } from "#documents/printers/directPrinting";
import { TicketPreview } from "#documents/receiptDialog/TicketPreview";
import { CompanyBillingSection } from "#einvoice/company/CompanyBillingSection";
import { AppNameSection } from "./AppNameSection";
import { AppDownloadCard } from "./appDownload/AppDownloadCard";
import { BrandingSection } from "./BrandingSection";
import styles from "./BusinessSettingsScreen.module.css";
import { CompanyDataSection } from "./CompanyDataSection";
import { LayoutModeSection } from "./LayoutModeSection";
import { CreditOverdueSection } from "./policies/CreditOverdueSection";
import { DualCurrencySection } from "./policies/DualCurrencySection";
import { StockPolicySection } from "./policies/StockPolicySection";
import { ProductPhotosSection } from "./productPhotos/ProductPhotosSection";
import { TicketDesignSection } from "./TicketDesignSection";
import type { BusinessSettingsForm } from "./useBusinessSettingsForm";

interface BusinessSettingsScreenProps {
  /**
   * Comes from the caller; this screen holds no field values itself.
   */
  form: BusinessSettingsForm;
  /**
   * Its display name also fills the header badge while `appName` is blank.
   */
  store: Tenant;
  /**
   * Goes to the product photos section alone, together with `onRefreshProducts`.
   */
  products: readonly Product[];
  onRefreshProducts: () => Promise<void>;
  /** A policy was saved. */
  onRefreshTenants: () => Promise<void>;
  /**
   * Passed on to the billing section, which is rendered for the `ADMIN` role, so it has no effect
   * for others.
   */
  mayActAsTill: boolean;
  onBack: () => void;
}

/** Everything that an administrator decides about the store where he works, and about this device. */
export function BusinessSettingsScreen(props: BusinessSettingsScreenProps) {
  const { form, store, onRefreshTenants } = props;
  const { user, isReadOnly } = useSession();
  // One flag serves all the save buttons, so while one save runs the others show as busy too.
  const { values, isSaving } = form;
  // Guards the app download card and the billing section; nothing else in this component depends
  // on the role.
  const isAdministrator = user.role === "ADMIN"; // the platform's owner answers for no business

  // Handles the submit button and Enter in a text field alike, and both save the company data. The
  // other two saves have click handlers of their own.
  function submit(event: FormEvent) {
    // Without this the browser would send the form itself and reload the page, and unsaved edits
    // would be lost.
    event.preventDefault();
    // Repeats the condition that disables the button, so it holds however the submit came about.
    // The promise isn't awaited: the page reads the outcome from `isSaving`, `isSaved` and
    // `error`.
    if (!isReadOnly) void form.saveCompany();
  }

  // The badge follows the name as it is typed: " Santa Rosa " gives "Santa Rosa", and mere spaces
  // give the store's display name. `noValidate` turns off the browser's own field checks, so
  // problems are reported through `form.error`. For the direct printer "58mm" becomes 58, and
  // every other width becomes 80.
  return (
    <PageContainer>
      <PageHeader
        title="Personalización del negocio"
        onBack={props.onBack}
        badge={values.appName.trim() || businessDisplayName(store)}
        isReadOnly={isReadOnly}
        actions={
          <>
            {form.isSaved && (
              <span role="status">
                <StatusBadge variant="success">Cambios guardados</StatusBadge>
              </span>
            )}
            <ActionButton
              label={isSaving ? "Guardando..." : "Guardar todo"}
              isBusy={isSaving}
              onClick={() => void form.saveAll()}
            />
          </>
        }
      />
      {form.error && <FormErrorAlert message={form.error} />}
      <div className={styles.layout}>
        <form className={styles.sections} onSubmit={submit} noValidate>
          <AppNameSection form={form} />
          <BrandingSection form={form} />
          <LayoutModeSection />
          <div className={styles.save}>
            <ActionButton
              label="Guardar apariencia"
              variant="secondary"
              disabled={isReadOnly}
              isBusy={isSaving}
              onClick={() => void form.saveAppearance()}
            />
          </div>
          <CompanyDataSection form={form} store={store} />
          <TicketDesignSection form={form} />
          <div className={styles.save}>
            <SubmitButton
              label="Guardar datos de la empresa"
              variant="secondary"
              disabled={isReadOnly}
              isBusy={isSaving}
            />
          </div>
        </form>
        <div className={styles.preview}>
          <TicketPreview
            issuer={values}
            paperWidth={values.paperWidth}
            currencySymbol={values.currencySymbol}
            cashierName={user.name}
            store={store}
          />
        </div>
        <div className={styles.sections}>
          {isDirectPrintAvailable() && (
            <DirectPrinterCard defaultPaper={values.paperWidth === "58mm" ? 58 : 80} />
          )}
          <KioskModeSection />
          {isAdministrator && <AppDownloadCard />}
          {isAdministrator && (
            <CompanyBillingSection mayActAsTill={props.mayActAsTill} disabled={isReadOnly} />
          )}
          <StockPolicySection onSaved={onRefreshTenants} />
          <DualCurrencySection onSaved={onRefreshTenants} />
          <CreditOverdueSection onSaved={onRefreshTenants} />
          <ProductPhotosSection
            products={props.products}
            currencySymbol={values.currencySymbol}
            onRefreshProducts={props.onRefreshProducts}
          />
        </div>
      </div>
    </PageContainer>
  );
}

/** The button that was pressed may be far below. */
function FormErrorAlert({ message }: { message: string }) {
  // The component is mounted only while there is an error. If the error is cleared and the same
  // text comes back, it mounts again and scrolls again.
  const alert = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another message is shown anew
  useEffect(() => {
    // Effects run after the notice is in the page, so the ref is filled by then. A different
    // message scrolls to it once more, while a render with the same text, as when somebody types,
    // leaves the page where it is.
    alert.current?.scrollIntoView({ behavior: "smooth", block: "center" });
  }, [message]);
  // The plain wrapper gives the effect an element to scroll to, without needing a ref from
  // `Notice`.
  return (
    <div ref={alert}>
      <Notice variant="danger">{message}</Notice>
    </div>
  );
}
