import { UserPlus } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { useFormFactor } from "#app/widgets/formFactor";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { PhoneFilters } from "#app/widgets/PhoneFilters";
import { SearchInput } from "#app/widgets/SearchInput";
import { TabBar } from "#app/widgets/TabBar";
import type { Customer } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { customerSearchHint, searchCustomers } from "../customerSearchRules";
import { groupByCustomer } from "../groupByCustomerRules";
import styles from "./CrmScreen.module.css";
import { CustomerFormDialog } from "./CustomerFormDialog";
import { CustomerList } from "./CustomerList";
import { customersExport } from "./customersExport";
import { PurchaseHistoryDialog } from "./PurchaseHistoryDialog";
import { customerPurchaseStats } from "./purchaseRules";

interface CrmScreenProps {
  customers: readonly Customer[];
  /** All of the store, the newest first. */
  sales: readonly Sale[];
  onBackToApps: () => void;
}

type TypeTab = "ALL" | Customer["customerType"];

/** Whom the store knows by name, and what they bought. */
export function CrmScreen({ customers, sales, onBackToApps }: CrmScreenProps) {
  const { isReadOnly } = useSession();
  const isPhone = useFormFactor().formFactor === "PHONE";
  const [tab, setTab] = useState<TypeTab>("ALL");
  const [query, setQuery] = useState("");
  /** The form is about nobody when somebody new is registered. */
  const [form, setForm] = useState<{ readonly customer?: Customer | undefined } | null>(null);
  const [shown, setShown] = useState<Customer | null>(null);

  const searched = useDeferredValue(query);
  const visible = useMemo(
    () =>
      searchCustomers(customers, searched).filter(
        ({ customerType }) => tab === "ALL" || customerType === tab,
      ),
    [customers, searched, tab],
  );
  const purchases = useMemo(() => groupByCustomer(sales), [sales]);
  const wholesale = customers.filter(({ customerType }) => customerType === "WHOLESALE").length;
  const retail = customers.length - wholesale;
  const exportButton = (
    <ExportExcelButton
      definition={customersExport}
      load={async () => customerPurchaseStats(customers, sales)}
    />
  );
  const figures = (
    <KpiBand>
      <KpiCard label="Total Clientes" value={customers.length} variant="brand" />
      <KpiCard label="Mayoristas" value={wholesale} />
      <KpiCard label="Minoristas" value={retail} />
      <KpiCard label="Con Telefono" value={customers.filter(({ phone }) => phone).length} />
    </KpiBand>
  );
  const types = (
    <TabBar<TypeTab>
      tabs={[
        { id: "ALL", label: "Todos", count: customers.length },
        { id: "WHOLESALE", label: "Mayoristas", count: wholesale },
        { id: "RETAIL", label: "Minoristas", count: retail },
      ]}
      activeTab={tab}
      onTabChange={setTab}
    />
  );

  return (
    <PageContainer>
      <PageHeader
        title="Clientes"
        onBack={onBackToApps}
        isReadOnly={isReadOnly}
        actions={
          <>
            {!isPhone && exportButton}
            <ActionButton label="Nuevo cliente" icon={UserPlus} onClick={() => setForm({})} />
          </>
        }
      />
      {isPhone ? (
        <PhoneFilters
          searchHint={customerSearchHint}
          search={query}
          onSearch={setQuery}
          inUse={tab === "ALL" ? 0 : 1}
        >
          {figures}
          {types}
          {exportButton}
        </PhoneFilters>
      ) : (
        <>
          {figures}
          <div className={styles.filters}>
            {types}
            <SearchInput
              value={query}
              onChange={setQuery}
              placeholder={customerSearchHint}
              className={styles.search}
            />
          </div>
        </>
      )}
      <CustomerList
        customers={visible}
        hasAny={customers.length > 0}
        sales={purchases}
        listKey={`${tab} ${searched}`}
        onHistory={setShown}
        onEdit={isReadOnly ? undefined : (customer) => setForm({ customer })}
      />
      {form && <CustomerFormDialog customer={form.customer} onClose={() => setForm(null)} />}
      {shown && (
        <PurchaseHistoryDialog
          customer={shown}
          sales={purchases.get(shown.id) ?? []}
          onClose={() => setShown(null)}
        />
      )}
    </PageContainer>
  );
}
