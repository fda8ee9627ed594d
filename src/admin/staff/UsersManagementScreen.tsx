/*
 * Lists the staff of the session's store and opens one dialog at a time over the list: unlocking,
 * the form, or the question before a deletion. Editing needs an unlocked screen; when it is
 * locked, the chosen person waits inside the unlock dialog's state and the form follows by itself.
 * The list comes from a live query on the local service, and saves and deletions are also reported
 * to the parent through `onUsersUpdated`. What a deletion or an invitation led to stays visible as
 * a notice above the table.
 */
import { Lock, LockOpen, UserPlus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { useFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { formatDateTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { User } from "#core/db/records/user";
import { AdminUnlockDialog } from "./AdminUnlockDialog";
import { CashierPermissionsPanel } from "./CashierPermissionsPanel";
import { roleLabels } from "./roleRules";
import { StaffTable } from "./StaffTable";
import { UserFormDialog } from "./UserFormDialog";
import styles from "./UsersManagementScreen.module.css";
import { useAdminAccessSender } from "./useAdminAccessSender";
import { VoidCodePanel } from "./VoidCodePanel";

interface UsersManagementScreenProps {
  onBackToApps: () => void;
  /** Where the business's devices are run; missing for whoever may not. */
  onOpenTerminals: (() => void) | undefined;
  /** Called after every change that was saved. */
  onUsersUpdated: () => void;
}

/** What is open over the list. The form is about nobody when somebody new is hired. */
type OpenDialog =
  | { readonly kind: "UNLOCK"; readonly next: User | null }
  | { readonly kind: "FORM"; readonly person: User | null }
  | { readonly kind: "DELETE"; readonly person: User };

/** The people of a store: who they are, what they may do, and for what they need a yes. */
export function UsersManagementScreen(props: UsersManagementScreenProps) {
  const { onBackToApps, onOpenTerminals, onUsersUpdated } = props;
  // Besides marking the header, read-only leaves out the panel with the void code.
  const { storeId, isReadOnly } = useSession();
  // Kept in this component alone, so leaving the screen locks it again. The edit action is the one
  // that looks at it; adding somebody opens the form either way.
  const [isUnlocked, setIsUnlocked] = useState(false);
  // One value for all dialogs, so opening one replaces another and two can't overlap. Its `kind`
  // also tells which person field exists and whether that may be null.
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  // The person deleted last, kept as a whole record because the notice still needs his name and
  // role once he is gone from the list. The next deletion replaces him.
  const [dismissed, setDismissed] = useState<User | null>(null);
  const close = () => setDialog(null);
  // One sender serves the whole table: it marks the row being invited, and its feedback appears
  // above the list.
  const access = useAdminAccessSender();
  // Undefined until the first answer arrives, and `staff` passes that on, so the table can tell
  // loading from an empty store. A change of store runs the query again.
  const everyone = useLiveQuery(() => serviceRegistry.users.getUsersByTenant(storeId), [storeId]);
  // The platform's owner is no member of a store's staff and is kept out of the table.
  const staff = everyone?.filter(({ role }) => role !== "SUPERADMIN");
  const isPhone = useFormFactor().formFactor === "PHONE";
  // Built once and placed in one of two spots: above the table on wide screens, below it on a
  // phone, where the list would otherwise start far down.
  const panels = (
    <div className={styles.panels}>
      <CashierPermissionsPanel />
      {!isReadOnly && <VoidCodePanel />}
    </div>
  );

  // An edit click on a locked screen sets UNLOCK with that person as `next`, an unlocked one goes
  // straight to FORM. The header's unlock button sets `next` to null, since nobody waits to be
  // edited.
  return (
    <PageContainer>
      <PageHeader
        title="Personal & Cajeros"
        onBack={onBackToApps}
        isReadOnly={isReadOnly}
        actions={
          <>
            {isUnlocked ? (
              <ActionButton
                label="Bloquear edición"
                icon={Lock}
                variant="secondary"
                onClick={() => setIsUnlocked(false)}
              />
            ) : (
              <ActionButton
                label="Desbloquear edición"
                icon={LockOpen}
                variant="secondary"
                onClick={() => setDialog({ kind: "UNLOCK", next: null })}
              />
            )}
            <ActionButton
              label="Agregar cajero / personal"
              icon={UserPlus}
              onClick={() => setDialog({ kind: "FORM", person: null })}
            />
          </>
        }
      />
      <LockBanner isUnlocked={isUnlocked} />
      {!isPhone && panels}
      {dismissed && (
        <Notice
          variant="warning"
          action={
            onOpenTerminals && (
              <ActionButton label="Ver los equipos" variant="secondary" onClick={onOpenTerminals} />
            )
          }
        >
          {dismissed.name} ya no puede entrar
          {dismissed.role === "WAITER" && ", tampoco desde un celular a su nombre"}. Los demás
          equipos siguen aprobados: si se llevó alguno, desde él todavía se ven los datos del
          negocio hasta que lo desactives.
        </Notice>
      )}
      {access.feedback && (
        <Notice variant={access.feedback.isError ? "danger" : "success"}>
          {access.feedback.message}
        </Notice>
      )}
      <StaffTable
        staff={staff}
        invitingUserId={access.invitingUserId}
        onSendAccess={(person) => void access.sendAccess(person)}
        onEdit={(person) =>
          setDialog(isUnlocked ? { kind: "FORM", person } : { kind: "UNLOCK", next: person })
        }
        onDelete={(person) => setDialog({ kind: "DELETE", person })}
      />
      {isPhone && panels}
      {dialog?.kind === "UNLOCK" && (
        <AdminUnlockDialog
          isForEditing={dialog.next !== null}
          onClose={close}
          onUnlocked={() => {
            setIsUnlocked(true);
            // With a person waiting, his form takes the place of the unlock dialog. With null the
            // expression is null too, which simply closes it.
            setDialog(dialog.next && { kind: "FORM", person: dialog.next });
          }}
        />
      )}
      {dialog?.kind === "FORM" && (
        <UserFormDialog person={dialog.person} onClose={close} onSaved={onUsersUpdated} />
      )}
      {dialog?.kind === "DELETE" && (
        <DeleteUserDialog
          person={dialog.person}
          onClose={close}
          onDeleted={() => {
            // The person is taken over while the dialog still holds him; DeleteUserDialog calls
            // `onClose` right afterwards, and that empties `dialog`.
            setDismissed(dialog.person);
            onUsersUpdated();
          }}
        />
      )}
    </PageContainer>
  );
}

/**
 * Shows the state and changes nothing; the switch is in the page header.
 */
const LockBanner = ({ isUnlocked }: { isUnlocked: boolean }) => (
  <div className={styles.banner}>
    <p>
      {isUnlocked ? (
        <>
          <strong>Edición desbloqueada:</strong> Puedes asignar una nueva contraseña a cada
          colaborador. Recuerda bloquear al terminar.
        </>
      ) : (
        <>
          Las contraseñas se guardan cifradas y <strong>nadie puede verlos</strong>. Si un
          colaborador olvida el suyo, edítalo y asígnale uno nuevo.
        </>
      )}
    </p>
    <StatusBadge variant={isUnlocked ? "success" : "neutral"}>
      {isUnlocked ? "Desbloqueado" : "Protegido"}
    </StatusBadge>
  </div>
);

interface DeleteUserDialogProps {
  person: User;
  /**
   * Called on cancelling, and after a deletion once `onDeleted` has run.
   */
  onClose: () => void;
  onDeleted: () => void;
}

/**
 * Asks before deleting and warns of shifts that the person leaves open. The warnings inform but
 * don't hold the deletion back.
 */
function DeleteUserDialog(props: DeleteUserDialogProps) {
  const { person, onClose, onDeleted } = props;
  const { user, storeId } = useSession();
  // Undefined while loading, so at first the question appears without warnings, and they are added
  // when the shifts are known.
  const openShifts = useLiveQuery(() => serviceRegistry.shifts.findOpenOf(person.id), [person.id]);
  const remove = useAction(async () => {
    // The actor is whoever is signed in, at the store of the session; the person to be deleted is
    // given by his id alone.
    const userActor = { tenantId: storeId, actorId: user.id, actorRole: user.role };
    // If this throws, neither callback runs: the list gets no notice of a dismissal that didn't
    // happen, and the dialog isn't closed from here.
    await serviceRegistry.users.deleteUser(person.id, userActor);
    onDeleted();
    onClose();
  });
  // A shift with a terminal has its cash in that register, so the warning names the place and the
  // opening time. Without a terminal the fund was never brought to one, and the warning gives its
  // amount instead. A role without a label is shown by its raw name.
  return (
    <ConfirmDialog
      title="Eliminar usuario"
      confirmLabel="Eliminar usuario"
      isDanger
      action={remove}
      onClose={onClose}
    >
      <div className={styles.question}>
        <p>
          ¿Esta seguro de eliminar al colaborador "{person.name}" (
          {roleLabels[person.role] ?? person.role})? Ya no podra ingresar al sistema.
        </p>
        {openShifts?.map((shift) => (
          <Notice key={shift.id} variant="warning">
            {shift.terminalId
              ? `Tiene un turno abierto en ${shift.terminalName} desde el ${formatDateTime(shift.openedAt)}: quien trabaje en esa caja lo cuenta y lo cierra.`
              : `Tiene un fondo de ${moneyText(shift.initialCash)} que aún no llevó a ninguna caja: ese turno se cierra sin contarlo.`}
          </Notice>
        ))}
      </div>
    </ConfirmDialog>
  );
}
