/*
 * Holds the draft of one staff member in a single state, hands it to the field sections and the
 * rights panels, and merges the patches they send back. A given person is edited and null means a
 * hire; both go through the users service. Saving keeps a fixed order: store the person, send an
 * access e-mail if one is due, show the outcome, then tell the parent and close. The dialog for
 * the own address is opened from the form but takes no part in the draft.
 */
import { UserRoundPen, UserRoundPlus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { formatSoles } from "#core/db/money/soles";
import type { User } from "#core/db/records/user";
import { visibleStoreIds } from "../stores/storeScopeRules";
import { accessInvitationText, getsAccessOnSaving } from "./accessEmailRules";
import { sendAdminCredentials } from "./adminInvitations";
import { ManagedStoresPanel } from "./ManagedStoresPanel";
import { ModuleAccessPanel } from "./ModuleAccessPanel";
import { OwnAddressDialog } from "./OwnAddressDialog";
import { isAdminUser, isSamePerson } from "./roleRules";
import { type StaffForm, staffFormOf } from "./staffFormRules";
import styles from "./UserFormDialog.module.css";
import { UserFormSections } from "./UserFormSections";

interface UserFormDialogProps {
  /** Null for somebody new. */
  person: User | null;
  onClose: () => void;
  /**
   * Called after a save, just before onClose, and also when the own address was changed while the
   * form stays open.
   */
  onSaved: () => void;
}

/** Hires somebody, or changes what is written about a member of the staff. */
export function UserFormDialog(props: UserFormDialogProps) {
  const { person, onClose, onSaved } = props;
  const { user, storeId, stores } = useSession();
  // The draft is built once, when the dialog mounts. Another `person` given to a mounted dialog
  // would not reset it.
  const [form, setForm] = useState(() => staffFormOf(person));
  const isOwnProfile = person !== null && isSamePerson(person, user);
  const [isChangingAddress, setIsChangingAddress] = useState(false);
  const { role } = form;
  // Those that an area manager can be given.
  const assignableIds = visibleStoreIds(user, storeId, stores);

  const save = useAction(async () => {
    const { users } = serviceRegistry;
    // Stores that the editor can't assign are left out of what is passed on, while the draft keeps
    // them. With s1 and s2 assignable, a choice of s1 and s9 goes out as s1.
    const filled = { ...form, storeIds: form.storeIds.filter((id) => assignableIds.includes(id)) };
    const actor = { tenantId: storeId, actorId: user.id, actorRole: user.role };
    if (person) {
      await users.editStaffMember(person, filled, actor);
      await tellSaved(`Usuario "${form.name}" actualizado con exito.`);
    } else {
      const shift = await users.hire(filled, actor);
      await tellSaved(
        shift
          ? `Cajero "${form.name}" registrado con fondo inicial de S/ ${formatSoles(shift.initialCash)}.`
          : `Cajero/Usuario "${form.name}" agregado correctamente.`,
      );
    }
    // Reached after the person was stored and the message shown. If storing throws, neither
    // callback runs and the typed draft is not lost.
    onSaved();
    onClose();
  });

  /** By now the person is stored, whatever becomes of the e-mail. */
  async function tellSaved(outcome: string): Promise<void> {
    // Compares the person as he was before saving with the form: a cashier who becomes a
    // supervisor gets an access, a supervisor whose address stays the same doesn't.
    if (!isAdminUser(user) || !getsAccessOnSaving(person, form)) {
      showToast(outcome);
      return;
    }
    // Somebody who exists is invited to his own store, which may differ from the one of the
    // session. A refusal comes back as a value, so it ends in an error toast and the save still
    // counts.
    const access = await sendAdminCredentials(person?.tenantId ?? storeId, form.email);
    if (access.ok) showToast(`${outcome} ${accessInvitationText(access.value.email)}`);
    else {
      const advice = 'Use "Enviar acceso" en la tabla.';
      const problem = `No se pudo enviar el correo de acceso (${access.error}). ${advice}`;
      showToast(`${outcome} ${problem}`, "ERROR");
    }
  }

  // Merges into the latest state instead of the rendered one, so two patches in a row don't undo
  // each other.
  const change = (changes: Partial<StaffForm>) =>
    setForm((current) => ({ ...current, ...changes }));
  return (
    <>
      <FormDialog
        title={
          person ? "Editar Datos del Cajero / Colaborador" : "Registrar Nuevo Cajero / Colaborador"
        }
        icon={person ? UserRoundPen : UserRoundPlus}
        submitLabel={person ? "Guardar Cambios" : "Registrar Colaborador"}
        wide
        action={save}
        onClose={onClose}
      >
        <p className={styles.subtitle}>Credenciales de acceso y permisos de modulos</p>
        <div className={styles.columns}>
          <UserFormSections
            form={form}
            onChange={change}
            person={person}
            isOwnProfile={isOwnProfile}
            onChangeAddress={() => setIsChangingAddress(true)}
          />
          <div className={styles.rights}>
            <ModuleAccessPanel form={form} onChange={change} isLocked={isOwnProfile} />
            {role === "AREA_MANAGER" && (
              <ManagedStoresPanel
                stores={stores.filter(({ id }) => assignableIds.includes(id))}
                homeStoreId={person?.tenantId ?? storeId}
                chosen={form.storeIds}
                onChange={(storeIds) => change({ storeIds })}
                isLocked={isOwnProfile}
              />
            )}
          </div>
        </div>
      </FormDialog>
      {isChangingAddress && (
        <OwnAddressDialog onClose={() => setIsChangingAddress(false)} onChanged={onSaved} />
      )}
    </>
  );
}
