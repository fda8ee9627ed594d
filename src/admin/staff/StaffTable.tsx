/*
 * Lists the staff with role, modules, address and password state, as table columns and as a phone
 * row with a menu. Both layouts ask the same `canManage`, `canSendAccess` and `isSelf`, so a
 * change to who may do what belongs in those and not in the markup. The table stores nothing: its
 * buttons and menu entries hand the person to the callbacks. Two small components at the end work
 * out the module badges and the password state from the person's record.
 */
import { Mail, Pencil, Trash2 } from "lucide-react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ActionMenu } from "#app/widgets/ActionMenu";
import { Avatar } from "#app/widgets/Avatar";
import { IconButton } from "#app/widgets/IconButton";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { everydayModules } from "../modules/modulePermissionRules";
import { canReceiveAccessEmail } from "./accessEmailRules";
import { canManageUser, isAdminUser, isManagerRole, isSamePerson, roleLabels } from "./roleRules";
import styles from "./StaffTable.module.css";
import { staffModuleCatalogue } from "./staffModuleRules";

interface StaffTableProps {
  /** Missing until they were read. */
  staff: readonly User[] | undefined;
  /** Whose access is on its way. */
  invitingUserId: UserId | null;
  onSendAccess: (person: User) => void;
  /**
   * Called straight from the click, like `onDelete`; the table itself asks for no password or
   * confirmation.
   */
  onEdit: (person: User) => void;
  onDelete: (person: User) => void;
}

export function StaffTable(props: StaffTableProps) {
  const { staff, invitingUserId, onSendAccess, onEdit, onDelete } = props;
  const { user, storeId, isReadOnly } = useSession();
  const isSelf = (person: User) => isSamePerson(person, user);
  // A read-only session manages nobody, whatever the rank. Otherwise `canManageUser` weighs the
  // user against the person and the store.
  const canManage = (person: User) => !isReadOnly && canManageUser(user, person, storeId);
  // Narrower than `canManage`: somebody who isn't an administrator may get the edit button and
  // still not this one, and nobody sends access to himself.
  const canSendAccess = (person: User) =>
    isAdminUser(user) && !isSelf(person) && canManage(person) && canReceiveAccessEmail(person);
  // Undefined while the staff is unread, so that the header shows a dash and not 0.
  const cashiers = staff?.filter(({ role }) => role === "CASHIER").length;

  // Built anew on each render, because the cells read the session's user and the invitation under
  // way.
  const columns: readonly Column<User>[] = [
    {
      title: "Colaborador",
      cell: (person) => (
        <div className={styles.person}>
          <Avatar name={person.name} />
          <div className={styles.name}>
            <CellLines isBold title={person.name} detail={isSelf(person) && "Tú (En sesión)"} />
          </div>
        </div>
      ),
    },
    { title: "Rol / Función", cell: ({ role }) => roleLabels[role] ?? role },
    {
      title: "Accesos / Módulos",
      isWideOnly: true,
      cell: (person) => <Modules person={person} />,
    },
    { title: "Correo Electrónico", cell: ({ email }) => email },
    { title: "Contraseña", cell: (person) => <PasswordStatusTag person={person} /> },
    {
      title: "Acciones",
      isNumeric: true,
      // While one access mail is on its way, every send button is disabled, but only that person's
      // says "Enviando...". On the user's own row sending and deleting are left out, so editing is
      // all that remains. Somebody who can't be managed gets a sentence about rank instead of
      // buttons; in a read-only session the cell stays empty, since rank is not the reason there.
      cell: (person) =>
        canManage(person) ? (
          <div className={styles.actions}>
            {canSendAccess(person) && (
              <ActionButton
                label={person.id === invitingUserId ? "Enviando..." : "Enviar acceso"}
                icon={Mail}
                variant="secondary"
                size="sm"
                title="Envía el correo para que entre desde cualquier equipo"
                aria-label={`Enviar acceso a ${person.name}`}
                disabled={invitingUserId !== null}
                onClick={() => onSendAccess(person)}
              />
            )}
            <ActionButton
              label="Editar"
              icon={Pencil}
              variant="secondary"
              size="sm"
              title="Editar credenciales (Requiere contraseña de admin)"
              aria-label={`Editar a ${person.name}`}
              onClick={() => onEdit(person)}
            />
            {!isSelf(person) && (
              <IconButton
                icon={Trash2}
                label={`Eliminar a ${person.name}`}
                title="Eliminar usuario"
                onClick={() => onDelete(person)}
              />
            )}
          </div>
        ) : (
          !isReadOnly && "Rango igual o mayor al tuyo"
        ),
    },
  ];

  // An unread staff goes to the list as an empty one; the dash in the title tells it from a staff
  // of 0.
  return (
    <ListSection
      title={`Personal Registrado (${staff?.length ?? "—"})`}
      detail={`${cashiers ?? "—"} cajero(s) activos`}
    >
      <RecordList
        label="Personal"
        items={staff ?? []}
        keyOf={({ id }) => id}
        columns={columns}
        phoneRow={(person) => ({
          leading: <Avatar name={person.name} />,
          title: person.name,
          subtitle: `${roleLabels[person.role] ?? person.role} · ${person.email}`,
          actions: canManage(person) && (
            <ActionMenu
              label={`Acciones para ${person.name}`}
              items={[
                ...(canSendAccess(person)
                  ? [
                      {
                        label: "Enviar acceso",
                        icon: Mail,
                        disabled: invitingUserId !== null,
                        // Disabled during an invitation as in the table, though the label stays
                        // the same here.
                        onSelect: () => onSendAccess(person),
                      },
                    ]
                  : []),
                { label: "Editar", icon: Pencil, onSelect: () => onEdit(person) },
                {
                  label: "Eliminar usuario",
                  icon: Trash2,
                  isDanger: true,
                  disabled: isSelf(person),
                  // On the user's own row this entry is shown but disabled, where the table leaves
                  // the button out.
                  onSelect: () => onDelete(person),
                },
              ]}
            />
          ),
        })}
      />
    </ListSection>
  );
}

/** Kept in old records; no screen has them. */
const retiredModules = ["QUOTES", "CUSTODY"];

/** What goes beyond the everyday work of a till stands out. */
function Modules({ person: { role, allowedModules } }: { person: User }) {
  // Returns before `allowedModules` is read, so a list left in an administrator's record has no
  // effect here.
  if (role === "ADMIN") return <StatusBadge dot={false}>Acceso Total (Todos)</StatusBadge>;
  // An empty list counts like a missing one: both show the everyday modules, not a blank cell.
  const modules = allowedModules?.length ? allowedModules : everydayModules;
  return (
    <div className={styles.modules}>
      {modules
        .filter((id) => !retiredModules.includes(id))
        .map((id) => {
          // An id that the catalogue lacks still gets its badge, with the bare id as text and no
          // tooltip.
          const known = staffModuleCatalogue.find((module) => module.id === id);
          return (
            <span key={id} title={known?.description}>
              <StatusBadge variant={everydayModules.includes(id) ? "neutral" : "brand"} dot={false}>
                {known?.name ?? id}
              </StatusBadge>
            </span>
          );
        })}
    </div>
  );
}

/**
 * The order of the checks matters. A hash together with its salt shows as configured for any role,
 * managers included; only without them does the role decide between no badge and a warning.
 */
function PasswordStatusTag({ person }: { person: User }) {
  if (person.passwordHash && person.salt) {
    return <StatusBadge variant="success">Configurado</StatusBadge>;
  }
  // A manager's password is the backend's: only where he has signed in does a device know that there is one.
  if (isManagerRole(person.role)) return null;
  // Left for people who aren't managers and whose record lacks the hash, the salt or both.
  return <StatusBadge variant="warning">Sin configurar</StatusBadge>;
}
