/*
 * Shows the supplier directory with its counts, search, status chips, table and two dialogs.
 * useSupplierList delivers the whole list, and the screen narrows it in memory by search text and
 * then by status. Two states decide which dialog is up: form is null when closed, an empty object
 * for a new supplier, or holds the record being edited, while shown holds the record whose detail
 * is open. Changes go out through serviceRegistry.suppliers; a read-only session gets no row
 * actions and can't open the form.
 */
import { UserPlus } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FilterChip } from "#app/widgets/FilterChip";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SearchInput } from "#app/widgets/SearchInput";
import { useAction } from "#app/widgets/useAction";
import type { Supplier } from "#core/db/records/supplier";
import { SupplierDetailDialog } from "./detail/SupplierDetailDialog";
import { SupplierFormModal } from "./SupplierFormModal";
import styles from "./SuppliersScreen.module.css";
import { SupplierTable } from "./SupplierTable";
import { supplierFormFromRecord, supplierFormToInput } from "./supplierFormRules";
import type { SupplierInput } from "./supplierInputRules";
import { searchSuppliers } from "./supplierMatchRules";
import { useSupplierList } from "./useSupplierList";

/**
 * The ids feed the StatusFilter type, so an entry added here gets a chip and a type member at
 * once. The filter below needs its own case too, because it treats whatever is neither ALL nor
 * ACTIVE as inactive.
 */
const supplierStatusFilters = [
  { id: "ACTIVE", label: "Activos" },
  { id: "INACTIVE", label: "Inactivos" },
  { id: "ALL", label: "Todos" },
] as const;

type StatusFilter = (typeof supplierStatusFilters)[number]["id"];

/** Whom the business buys from: one directory for all its stores. */
export function SuppliersScreen({ onBackToApps }: { onBackToApps: () => void }) {
  const { isReadOnly } = useSession();
  const { businessId, suppliers, isLoading, loadError } = useSupplierList();
  const [query, setQuery] = useState("");
  const [statusFilter, setStatusFilter] = useState<StatusFilter>("ACTIVE");
  /** The form is about nobody when somebody new is added. */
  const [form, setForm] = useState<{ readonly supplier?: Supplier } | null>(null);
  const [shown, setShown] = useState<Supplier | null>(null);

  // The table follows this lagging copy so that typing stays fluid in a long directory. The
  // listKey is built from it as well, not from query, so that the key changes together with the
  // rows it belongs to.
  const searched = useDeferredValue(query);
  // With INACTIVE chosen, the right side of the comparison is false, so only suppliers whose
  // active is false pass; with ALL the flag isn't looked at.
  const visible = useMemo(
    () =>
      searchSuppliers(suppliers, searched).filter(
        ({ active }) => statusFilter === "ALL" || active === (statusFilter === "ACTIVE"),
      ),
    [suppliers, searched, statusFilter],
  );
  // Counted over the whole list, not over visible, so the cards stay put while somebody searches
  // or switches chips.
  const active = suppliers.filter((supplier) => supplier.active);

  const toggleActive = useAction(
    (supplier: Supplier) =>
      serviceRegistry.suppliers.setActive(businessId, supplier.id, !supplier.active),
    "No se pudo cambiar el proveedor.",
  );

  // If save rejects, setForm(null) is never reached: the form stays open and the rejection goes on
  // to SupplierFormModal.
  async function submit(input: SupplierInput) {
    // The record as it was when editing began, or undefined for a new supplier, in which case save
    // gets no third argument value. Sending it through the same form conversion as the input gives
    // both the same shape, so a field nobody touched has the same value on both sides.
    const edited = form?.supplier;
    await serviceRegistry.suppliers.save(
      businessId,
      input,
      edited && { id: edited.id, opened: supplierFormToInput(supplierFormFromRecord(edited)) },
    );
    setForm(null);
  }

  return (
    <PageContainer>
      <PageHeader
        title="Proveedores"
        onBack={onBackToApps}
        isReadOnly={isReadOnly}
        actions={
          <ActionButton label="Nuevo proveedor" icon={UserPlus} onClick={() => setForm({})} />
        }
      />
      <KpiBand isUnread={isLoading}>
        <KpiCard label="Activos" value={active.length} variant="brand" />
        <KpiCard label="Con RUC" value={active.filter(({ ruc }) => ruc).length} />
        <KpiCard label="Inactivos" value={suppliers.length - active.length} />
      </KpiBand>
      <div className={styles.filters}>
        <SearchInput
          value={query}
          onChange={setQuery}
          placeholder="Buscar por razón social, nombre comercial o RUC"
        />
        {supplierStatusFilters.map(({ id, label }) => (
          <FilterChip
            key={id}
            label={label}
            isActive={statusFilter === id}
            onClick={() => setStatusFilter(id)}
          />
        ))}
      </div>
      {(loadError || toggleActive.error) && (
        <Notice variant="danger">{loadError || toggleActive.error}</Notice>
      )}
      <SupplierTable
        suppliers={visible}
        isLoading={isLoading}
        listKey={`${searched} ${statusFilter}`}
        onOpen={setShown}
        changes={
          isReadOnly
            ? undefined
            : {
                onEdit: (supplier) => setForm({ supplier }),
                onToggleActive: (supplier) => void toggleActive.run(supplier),
              }
        }
      />
      <SupplierFormModal
        isOpen={form !== null && !isReadOnly}
        supplier={form?.supplier}
        onClose={() => setForm(null)}
        onSubmit={submit}
      />
      {shown && <SupplierDetailDialog supplier={shown} onClose={() => setShown(null)} />}
    </PageContainer>
  );
}
