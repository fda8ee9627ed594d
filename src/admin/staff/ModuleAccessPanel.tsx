/*
 * Draws the module tick boxes of a staff form, or a single sentence for an administrator, whose
 * role opens everything. `grantableModules` says what the signed-in user may give,
 * `offeredModules` which boxes appear, and a tick sends the form a new `allowedModules` list.
 */
import { useSession } from "#app/session";
import { CheckboxField } from "#app/widgets/CheckboxField";
import styles from "./ModuleAccessPanel.module.css";
import { offeredModules } from "./moduleAccessRules";
import { grantableModules } from "./roleRules";
import { type StaffForm, toggled } from "./staffFormRules";

interface ModuleAccessPanelProps {
  form: StaffForm;
  onChange: (changes: Partial<StaffForm>) => void;
  /** Nobody changes his own rights. */
  isLocked: boolean;
}

/** What the person may open. */
export function ModuleAccessPanel(props: ModuleAccessPanelProps) {
  const { form, onChange, isLocked } = props;
  const { user, store } = useSession();
  // The role is the one now chosen in the form, so picking ADMIN there swaps the boxes for the
  // sentence.
  const { role, allowedModules: chosen } = form;
  if (role === "ADMIN") {
    return (
      <p>Los administradores tienen acceso total y automatico a todos los modulos del sistema.</p>
    );
  }

  // Null means no limit. Otherwise a box outside this list is disabled even if it is ticked, so
  // the user can neither give nor take away that module.
  const grantable = grantableModules(user);
  const person = role === "SUPERVISOR" || role === "AREA_MANAGER" ? "jefe" : "colaborador";
  return (
    <fieldset disabled={isLocked}>
      <legend className={styles.heading}>Permisos y Accesos a Modulos</legend>
      <p className={styles.hint}>
        <strong>{chosen.length} activos</strong> · Selecciona a que modulos puede acceder este{" "}
        {person}. Los no marcados estaran bloqueados.
      </p>
      <div className={styles.modules}>
        {offeredModules(store, grantable, chosen).map(({ id, name, description }) => (
          <CheckboxField
            key={id}
            label={name}
            hint={description}
            checked={chosen.includes(id)}
            disabled={grantable !== null && !grantable.includes(id)}
            onChange={() => onChange({ allowedModules: toggled(chosen, id) })}
          />
        ))}
      </div>
    </fieldset>
  );
}
