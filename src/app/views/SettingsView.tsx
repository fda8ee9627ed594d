import { BusinessSettingsScreen } from "#admin/settings/BusinessSettingsScreen";
import { UnsavedChangesDialog } from "#admin/settings/UnsavedChangesDialog";
import { useBusinessSettingsForm } from "#admin/settings/useBusinessSettingsForm";
import type { Tenant } from "#core/db/records/tenant";
import { useSession } from "../session";
import { useHeldNavigation } from "../widgets/useHeldNavigation";
import { useUnloadWarning } from "../widgets/useUnloadWarning";
import type { ViewContext } from "./viewContext";

export function SettingsView({ context }: { context: ViewContext }) {
  const { store } = useSession();
  return store && <StoreSettings store={store} context={context} />;
}

/** Whoever leaves with changes that aren't saved is asked first. */
function StoreSettings({ store, context }: { store: Tenant; context: ViewContext }) {
  const form = useBusinessSettingsForm(store, context.onSaveTenant);
  const { isDirty } = form;
  const { held, stay } = useHeldNavigation(isDirty);
  useUnloadWarning(isDirty);

  async function saveAndLeave() {
    await form.saveAll(held?.proceed);
    stay(); // where it failed, the form says why
  }

  return (
    <>
      <BusinessSettingsScreen
        form={form}
        store={store}
        products={context.products}
        onRefreshProducts={context.reloadProducts}
        onRefreshTenants={context.reloadTenants}
        mayActAsTill={context.mayActAsTill}
        onBack={context.onBackToApps}
      />
      {held && (
        <UnsavedChangesDialog
          isSaving={form.isSaving}
          onSave={() => void saveAndLeave()}
          onDiscard={() => {
            stay();
            held.proceed();
          }}
          onStay={stay}
        />
      )}
    </>
  );
}
