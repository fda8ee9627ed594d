/*
 * Draws the half of the staff form that tells who somebody is and how he signs in. It keeps no
 * draft of its own: a field shows a value from `form` and reports a patch through `onChange`, and
 * the parent's next render brings the merged result back. The role in the draft decides which
 * fields appear, while the stored `person` decides whether a password or PIN may stay blank. The
 * own profile is treated apart, with locked roles and an address that changes in another dialog.
 */
import { Mail } from "lucide-react";
import { useEffect, useState } from "react";
import { waiterLoginHint, waiterPinLength } from "#access/deviceState/waiterPinRules";
import { downloadPage, httpsNeededText } from "#app/host/nativeHost";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { FilterChip } from "#app/widgets/FilterChip";
import { MoneyField, PasswordField, TextField } from "#app/widgets/TextField";
import type { User } from "#core/db/records/user";
import { backendClient } from "#core/device/backendClient";
import { QrDrawing } from "#documents/receipt/QrDrawing";
import { getsAccessOnSaving } from "./accessEmailRules";
import { isManagerRole, roleLabels } from "./roleRules";
import { offeredRoles, type StaffForm, withRole } from "./staffFormRules";
import styles from "./UserFormSections.module.css";

interface UserFormSectionsProps {
  /**
   * The unsaved draft. Its role, not the stored one, governs the fields below.
   */
  form: StaffForm;
  /**
   * Takes just the fields that change; whoever owns the draft has to keep the rest.
   */
  onChange: (changes: Partial<StaffForm>) => void;
  /** Null for somebody new. */
  person: User | null;
  /**
   * Locks the choice of roles and swaps the typed address for a fixed one.
   */
  isOwnProfile: boolean;
  /** Opens the way to another address for the own account. */
  onChangeAddress: () => void;
}

/**
 * Shared by the field that can be typed in and the fixed one of the own account, so both read the
 * same.
 */
const addressLabel = "Correo Electrónico (Para Iniciar Sesión)";

/** Who the person is and how he signs in. */
export function UserFormSections(props: UserFormSectionsProps) {
  const { form, onChange, person, isOwnProfile, onChangeAddress } = props;
  const { user, store } = useSession();
  // Follows the draft, so a click on another role swaps the password field at once, before
  // anything is saved. A manager's field is disabled and its dots are a fixed text that tells
  // nothing about a real password.
  const isManager = isManagerRole(form.role);
  // A role is changed through `withRole`, which gets the whole draft, while the other fields patch
  // themselves alone. A password is required for somebody new, but a PIN for whoever has no stored
  // hash, so a cashier who becomes a waiter must get one. The PIN drops everything but digits
  // before it is cut: with a length of 4, "12a-345" becomes "1234". Cutting first would lose
  // digits to the signs between them. Opening cash is offered for a new cashier and not when
  // editing.
  return (
    <div className={styles.fields}>
      <TextField
        label="Nombre del Colaborador"
        placeholder="Ej: María (Caja 1)"
        value={form.name}
        onChange={(name) => onChange({ name })}
        required
      />
      <fieldset disabled={isOwnProfile} className={styles.roles}>
        <legend className={styles.legend}>Rol y Función</legend>
        {offeredRoles(user.role, store, person).map((role) => (
          <FilterChip
            key={role}
            label={roleLabels[role]}
            isActive={form.role === role}
            onClick={() => onChange(withRole(form, role))}
          />
        ))}
        {isOwnProfile && (
          <p className={styles.hint}>
            No puedes cambiar tus propios permisos. Pidelo a otro administrador.
          </p>
        )}
      </fieldset>
      {isOwnProfile ? (
        <OwnAddress onChange={onChangeAddress} />
      ) : (
        <TextField
          label={addressLabel}
          type="email"
          placeholder="nombre@ejemplo.pe"
          value={form.email}
          onChange={(email) => onChange({ email })}
          required
        />
      )}
      {isManager ? (
        <TextField
          label="Contraseña de Acceso"
          value="••••••••"
          onChange={() => {}}
          hint={
            getsAccessOnSaving(person, form)
              ? "Al guardar recibe un correo de invitación para crear su contraseña. Le sirve en cualquier equipo y puede cambiarla con Olvidé mi contraseña."
              : "Contraseña segura. Modificable vía email (SaaS)."
          }
          disabled
        />
      ) : (
        <PasswordField
          label="Contraseña de Acceso"
          autoComplete="new-password"
          placeholder={person ? "Dejar vacío para conservar la actual" : "Contraseña de acceso"}
          value={form.password}
          onChange={(password) => onChange({ password })}
          required={!person}
          hint={form.role === "WAITER" && waiterLoginHint}
        />
      )}
      {form.role === "WAITER" && (
        <PasswordField
          label="PIN del mozo"
          autoComplete="new-password"
          inputMode="numeric"
          placeholder={person?.waiterPinHash ? "Dejar vacío para conservar el actual" : "4 números"}
          value={form.waiterPin}
          onChange={(text) =>
            onChange({ waiterPin: text.replace(/\D/g, "").slice(0, waiterPinLength) })
          }
          required={!person?.waiterPinHash}
          hint="Con este PIN el mozo se identifica en la tablet o en la computadora compartida del salón. Cada mozo tiene uno distinto."
        />
      )}
      {form.role === "WAITER" && <PhoneAddress />}
      {!person && form.role === "CASHIER" && (
        <div>
          <CheckboxField
            label="Asignar Fondo de Caja Inicial"
            checked={form.assignInitialCash}
            onChange={(assignInitialCash) => onChange({ assignInitialCash })}
          />
          {form.assignInitialCash && (
            <MoneyField
              label="Fondo de caja"
              isLabelHidden
              placeholder="100.00"
              value={form.initialCashAmount}
              onChange={(initialCashAmount) => onChange({ initialCashAmount })}
              hint="Solo si lo marca: el cajero llega con ese efectivo. Una caja nueva ya está abierta para él; en otra lo cuenta al abrir, junto con lo que haya allí. Si no, abre su turno al llegar."
            />
          )}
        </div>
      )}
    </div>
  );
}

/** Where a waiter's own phone finds what it needs. */
function PhoneAddress() {
  // The QR code and the written address are the same link, so a phone that can't scan can type it.
  // When the address isn't one for other devices, the text about https stands in for both.
  const { address, isForOthers } = downloadPage();
  if (!isForOthers) return <p>Para que use su propio celular, {httpsNeededText}</p>;
  return (
    <div className={styles.phone}>
      <QrDrawing text={address} label="Código QR para el celular del mozo" />
      <p>
        <strong>Para que use su propio celular,</strong> escanea este código con él, o abre ahí{" "}
        {address}
      </p>
    </div>
  );
}

/** The address of the own account changes by a code, so only where the backend sends e-mails. */
function OwnAddress({ onChange }: { onChange: () => void }) {
  // The address comes from the session and not from the draft, so it shows what the account has
  // now.
  const { user } = useSession();
  // Three states: null until the backend has answered, which shows the usual hint without a
  // button; false, which explains what is missing; true, which adds the button.
  const [canChange, setCanChange] = useState<boolean | null>(null);
  // Asked once per mount. If the connection comes back while the form is open, the question isn't
  // repeated until the field is mounted again.
  useEffect(() => {
    void backendClient.sendsMails().then(setCanChange);
  }, []);
  return (
    <div className={styles.address}>
      <TextField
        label={addressLabel}
        value={user.email}
        hint={
          canChange === false
            ? "Es el de tu cuenta. Para cambiarlo hace falta internet, y que esta instalación envíe correos."
            : "Es el de tu cuenta: cambia con un código que llega al nuevo."
        }
        disabled
      />
      {canChange && (
        <ActionButton
          label="Cambiar mi correo"
          icon={Mail}
          variant="secondary"
          size="sm"
          onClick={onChange}
        />
      )}
    </div>
  );
}
