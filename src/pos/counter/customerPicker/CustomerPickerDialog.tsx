import { Globe, UserPlus, Users } from "lucide-react";
import { useId, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { SearchInput } from "#app/widgets/SearchInput";
import { useAction } from "#app/widgets/useAction";
import { useLongList } from "#app/widgets/useLongList";
import type { Customer } from "#core/db/records/customer";
import type { CustomerId } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
import { searchCustomers } from "#customers/customerSearchRules";
import styles from "./CustomerPickerDialog.module.css";
import { ChoiceRow, CustomerPickerRow } from "./CustomerPickerRow";
import { quickCustomer, searchedCustomer } from "./customerPickerRules";
import { QuickCustomerForm } from "./QuickCustomerForm";

interface CustomerPickerDialogProps {
  /** Keep it mounted while it is closed: what was typed is there again when it opens. */
  isOpen: boolean;
  onClose: () => void;
  customers: readonly Customer[];
  selectedCustomerId: CustomerId | null;
  /** null is the general public. */
  onSelectCustomer: (customer: Customer | null) => void;
}

const emptyFields = { name: "", documentNumber: "" };

/** Who buys: the general public, a known customer, or one registered on the spot. */
export function CustomerPickerDialog(props: CustomerPickerDialogProps) {
  const { isOpen, customers, selectedCustomerId } = props;
  const { storeId } = useSession();
  const [search, setSearch] = useState("");
  const [isFormOpen, setIsFormOpen] = useState(false);
  const [newCustomer, setNewCustomer] = useState(emptyFields);
  /** The search that the form was opened for last. */
  const [missed, setMissed] = useState("");
  const id = useId();
  const found = searchCustomers(customers, search);
  const { visibleItems, end } = useLongList(found, search);

  function toggleForm() {
    setIsFormOpen(!isFormOpen);
    if (isFormOpen || found.length > 0 || search === missed) return;
    setMissed(search);
    setNewCustomer(searchedCustomer(search));
  }

  /** Whoever opens it again begins with the search. */
  function close() {
    setIsFormOpen(false);
    props.onClose();
  }

  function choose(customer: Customer | null) {
    props.onSelectCustomer(customer);
    close();
  }

  const save = useAction(async () => {
    const now = new Date().toISOString();
    const customer = quickCustomer({
      ...newCustomer,
      id: generateUuid(),
      tenantId: storeId,
      now,
    });
    await serviceRegistry.customers.addCustomer(customer);
    setNewCustomer(emptyFields);
    choose(customer);
  });

  if (!isOpen) return null;
  return (
    <ModalShell
      id={id}
      title="Seleccionar Cliente"
      icon={Users}
      onClose={close}
      isBusy={save.isRunning}
      ignoresClicksBeside
    >
      <div className={styles.content}>
        <p className={styles.purpose}>Asigna un cliente o mayorista a la venta actual</p>
        <div className={styles.search}>
          <SearchInput
            value={search}
            onChange={setSearch}
            onFocus={(event) => event.currentTarget.select()} // the next customer is typed over the last one
            onKeyDown={(event) => {
              const [only, ...others] = found;
              if (event.key !== "Enter" || !search || !only || others.length > 0) return;
              event.preventDefault(); // or it presses what has the focus next
              choose(only);
            }}
            placeholder="Buscar por nombre, DNI o RUC..."
            className={styles.field}
          />
          <ActionButton
            label="Nuevo"
            icon={UserPlus}
            variant="secondary"
            aria-expanded={isFormOpen}
            onClick={toggleForm}
          />
        </div>
        {isFormOpen && (
          <QuickCustomerForm
            fields={newCustomer}
            onChange={(fields) => {
              setNewCustomer(fields);
              save.clearError();
            }}
            save={save}
            onCancel={() => setIsFormOpen(false)}
          />
        )}
        <ul>
          <li>
            <ChoiceRow
              icon={Globe}
              title="Público General / Anónimo"
              details="Venta sin comprobante con datos fiscales"
              isSelected={selectedCustomerId === null}
              onSelect={() => choose(null)}
            />
          </li>
          {visibleItems.map((customer) => (
            <li key={customer.id}>
              <CustomerPickerRow
                customer={customer}
                isSelected={customer.id === selectedCustomerId}
                onSelect={() => choose(customer)}
              />
            </li>
          ))}
          {end}
        </ul>
        {found.length === 0 && (
          <p className={styles.nobody}>
            {customers.length > 0
              ? "No se encontraron clientes con ese criterio."
              : "Todavía no hay clientes. Con «Nuevo» registras al primero."}
          </p>
        )}
      </div>
    </ModalShell>
  );
}
