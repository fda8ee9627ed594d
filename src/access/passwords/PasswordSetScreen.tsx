import { useState } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { PasswordField } from "#app/widgets/TextField";
import { backendClient } from "#core/device/backendClient";
import { AccessForm } from "../layout/AccessForm";
import { AccessHeading, AccessLayout } from "../layout/AccessLayout";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import { cloudOfflineText, serverTroubleText } from "../session/serverTrouble";
import { signInService } from "../signIn/signInService";
import { minPasswordLength } from "../signUp/signupRules";
import { expiredLinkText, notePasswordSaved, type PasswordMode } from "./usePasswordMode";

const passwordScreenTexts = {
  recovery: {
    title: "Nueva Contraseña",
    subtitle: "Ingresa tu nueva contraseña para Zelto",
    button: "Actualizar Contraseña",
  },
  invite: {
    title: "Cree su contraseña",
    subtitle: "Con ella iniciará sesión como administrador de su negocio",
    button: "Guardar contraseña",
  },
} as const satisfies Record<PasswordMode, object>;

interface PasswordSetScreenProps {
  mode: PasswordMode;
  /** The password is set, or stays as it was. */
  onFinished: () => void;
}

export function PasswordSetScreen({ mode, onFinished }: PasswordSetScreenProps) {
  const { title, subtitle, button } = passwordScreenTexts[mode];
  const [password, setPassword] = useState("");
  const [isBusy, setIsBusy] = useState(false);
  const [mistake, setMistake] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);

  async function save() {
    const isTooShort = password.length < minPasswordLength;
    setMistake(isTooShort ? `Mínimo ${minPasswordLength} caracteres.` : null);
    if (isTooShort || isBusy) return;
    setError(null);
    setIsBusy(true);
    const problem = await updatePassword(password);
    if (problem === null) {
      notePasswordSaved();
      return onFinished();
    }
    setError(problem);
    setIsBusy(false);
  }

  return (
    <AccessLayout>
      <AccessHeading title={title}>{subtitle}</AccessHeading>
      <AccessForm onSubmit={() => void save()}>
        {error && <Notice variant="danger">{error}</Notice>}
        <PasswordField
          label="Nueva Contraseña"
          placeholder="••••••••"
          autoComplete="new-password"
          required
          minLength={minPasswordLength}
          value={password}
          onChange={setPassword}
          error={mistake}
        />
        <SubmitButton label={isBusy ? "Guardando..." : button} size="lg" disabled={isBusy} />
      </AccessForm>
      {mode === "recovery" && (
        <LinkRow>
          <LinkButton disabled={isBusy} onClick={onFinished}>
            Volver al inicio de sesión
          </LinkButton>
        </LinkRow>
      )}
      <p>Autenticación segura</p>
    </AccessLayout>
  );
}

/** Answers why it couldn't, or null. */
async function updatePassword(password: string): Promise<string | null> {
  try {
    const { data, error } = await backendClient.auth.updateUser({
      password,
      data: { password_pending: false },
    });
    if (!error) {
      // Mostly he tried the forgotten one too often before.
      await signInService.clearLoginLockout(data.user.email ?? "");
      return null;
    }
    if (error.name === "AuthSessionMissingError") return expiredLinkText;
    const trouble = serverTroubleText(error, cloudOfflineText);
    return trouble ?? (error.message || "Error al actualizar la contraseña.");
  } catch {
    return "Error al actualizar la contraseña.";
  }
}
