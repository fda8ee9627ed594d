/*
 * Shows a dialog for a further store and creates it together with its administrator and, if
 * chosen, a copy of the catalogue. The outer component decides whether there is a form at all; the
 * inner one holds what is typed. On submit the form is checked, the branch and its administrator
 * are built from it, and one service call stores them. Only then does the dialog close and the
 * caller learn of the new store.
 */
import { Store } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { Tenant } from "#core/db/records/tenant";
import { generateUuid } from "#core/uuid";
import styles from "./AddStoreModal.module.css";
import {
  type BranchForm,
  branchAdministrator,
  branchFormOf,
  branchFormProblem,
  newBranch,
} from "./newBranchRules";

interface AddStoreModalProps {
  isOpen: boolean;
  onClose: () => void;
  /** The store is there, whatever comes next. */
  onStoreCreated: (branch: Tenant) => void;
}

/** Opens a further store of the business. */
export function AddStoreModal({ isOpen, ...props }: AddStoreModalProps) {
  const { store } = useSession();
  // The form is mounted only while the dialog is open, so closing discards what was typed and the
  // next opening starts afresh. Without a store in the session nothing is shown.
  return isOpen && store && <AddStoreForm parent={store} {...props} />;
}

interface AddStoreFormProps extends Omit<AddStoreModalProps, "isOpen"> {
  parent: Tenant;
}

function AddStoreForm({ parent, onClose, onStoreCreated }: AddStoreFormProps) {
  const { user } = useSession();
  // Computed from the parent on the first render only. A later change of the parent record does
  // not overwrite what has been typed.
  const [form, setForm] = useState(() => branchFormOf(parent));
  // Merges into the latest state, not into the one of this render, so two changes in quick
  // succession both survive.
  const change = (changes: Partial<BranchForm>) =>
    setForm((current) => ({ ...current, ...changes }));

  const create = useAction(async () => {
    const problem = branchFormProblem(form);
    // Ends the action before anything is stored. Thrown as an error, the sentence goes to
    // useAction like any other failure.
    if (problem) throw new Error(problem);
    const { tenants, users } = serviceRegistry;
    // One moment serves both the branch and its administrator.
    const now = new Date().toISOString();
    const branch = newBranch(form, parent, generateUuid(), now);
    // The administrator is built from the stored record of the person signed in, because the
    // session's copy may be older; that copy serves only when no record is found. The record is
    // read while the arguments are put together, so a failure there creates no store.
    await tenants.createBranchStore({
      newBranchTenant: branch,
      adminUser: branchAdministrator((await users.getUserById(user.id)) ?? user, branch.id, now),
      catalogOption: form.catalogOption,
      parentTenantId: parent.id,
    });
    // Reached only when the store has been created. After a failure the dialog stays open with its
    // fields. Closing comes before the callback, so an error in the callback cannot keep the form
    // open for a second submission.
    onClose();
    onStoreCreated(branch);
  }, "Error al registrar la nueva tienda.");

  return (
    <FormDialog
      title="Agregar nueva tienda"
      icon={Store}
      submitLabel={create.isRunning ? "Registrando..." : "Registrar y Crear Tienda"}
      action={create}
      onClose={onClose}
      wide
    >
      <p className={styles.subtitle}>
        Vincular tienda adicional a {parent.tradeName || parent.businessName}
      </p>
      <div className={styles.fields}>
        <TextField
          label="Nombre de la Sucursal o Tienda"
          placeholder="Ej: Tienda 02 - Sucursal Norte o Sede San Isidro"
          value={form.storeName}
          onChange={(storeName) => change({ storeName })}
          required
        />
        <TextField
          label="Telefono de la Tienda"
          type="tel"
          placeholder="987654321"
          value={form.phone}
          onChange={(phone) => change({ phone })}
        />
        <TextField
          label="Direccion"
          placeholder="Av. Principal 456"
          value={form.address}
          onChange={(address) => change({ address })}
          required
        />
        <TextField
          label="Ciudad / Distrito"
          placeholder="Lima"
          value={form.city}
          onChange={(city) => change({ city })}
          required
        />
      </div>
      <ChoiceField
        label="Configuracion Inicial del Catalogo"
        value={form.catalogOption}
        onChange={(catalogOption) => change({ catalogOption })}
        options={[
          {
            value: "COPY_ZERO_STOCK",
            label: "Copiar catalogo de productos actual (con stock en cero)",
            detail:
              "Clona los nombres, precios y fotos de los productos para no volver a escribirlos. El stock iniciara en 0 para ingresar existencias propias.",
          },
          {
            value: "CLEAN",
            label: "Iniciar en blanco (0 productos)",
            detail: "La tienda empezara completamente vacia para cargar productos independientes.",
          },
        ]}
      />
      <Notice>
        <strong>Aislamiento total de sucursal:</strong>
        <ul className={styles.facts}>
          <li>Inventario, arqueo de caja, clientes y ventas seran 100% independientes.</li>
          <li>
            Tu usuario administrador tendra acceso inmediato a esta sucursal desde el panel de
            tiendas.
          </li>
        </ul>
      </Notice>
    </FormDialog>
  );
}
