import { useState } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { useBackClose } from "#app/widgets/backClose";
import { Notice } from "#app/widgets/Notice";
import { PasswordField, TextField } from "#app/widgets/TextField";
import { useResendCountdown } from "../deviceAccess/useResendCountdown";
import { AccessForm } from "../layout/AccessForm";
import { AccessHeading, AccessLayout } from "../layout/AccessLayout";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import { cleanCodeInput } from "../remoteAdmin/adminCodeRules";
import { readPendingSignup } from "./pendingSignup";
import { minPasswordLength } from "./signupRules";

interface SignupCodeStepProps {
  email: string;
  error: string | null;
  isBusy: boolean;
  /** After the page was started anew it has to be typed again; null while it is known. */
  password: string | null;
  onPassword: (password: string) => void;
  onSubmit: (code: string) => Promise<void>;
  /** Answers whether another code is on its way. */
  onResend: () => Promise<boolean>;
  onBack: () => void;
}

/** The code that shows that the address is the person's own. */
export function SignupCodeStep({ email, error, isBusy, ...props }: SignupCodeStepProps) {
  const { password, onPassword } = props;
  const [code, setCode] = useState("");
  const [passwordError, setPasswordError] = useState<string | null>(null);
  const countdown = useResendCountdown(() => readPendingSignup()?.sentAt ?? Date.now());
  useBackClose(true, () => !isBusy && props.onBack());

  function submit() {
    const isTooShort = password !== null && password.length < minPasswordLength;
    setPasswordError(isTooShort ? `Mínimo ${minPasswordLength} caracteres.` : null);
    if (!isTooShort) void props.onSubmit(code);
  }

  async function resend() {
    if (await props.onResend()) countdown.restart();
  }

  return (
    <AccessLayout>
      <AccessHeading title="Confirma tu correo">
        Te enviamos un código de 6 dígitos a <strong>{email}</strong>.
      </AccessHeading>
      <AccessForm onSubmit={submit}>
        {error && <Notice variant="danger">{error}</Notice>}
        <TextField
          label="Código del correo"
          placeholder="000000"
          inputMode="numeric"
          autoComplete="one-time-code"
          enterKeyHint="go"
          value={code}
          onChange={(typed) => setCode(cleanCodeInput(typed))}
        />
        {password !== null && (
          <PasswordField
            label="Contraseña"
            hint="Escríbela otra vez: por seguridad no la guardamos en este equipo."
            autoComplete="new-password"
            required
            value={password}
            onChange={onPassword}
            error={passwordError}
          />
        )}
        <SubmitButton
          label={isBusy ? "Creando tu negocio..." : "Confirmar y entrar"}
          size="lg"
          isBusy={isBusy}
        />
      </AccessForm>
      <LinkRow>
        <LinkButton disabled={isBusy} onClick={props.onBack}>
          Cambiar mis datos
        </LinkButton>
        <LinkButton disabled={isBusy || countdown.secondsLeft > 0} onClick={() => void resend()}>
          {countdown.label}
        </LinkButton>
      </LinkRow>
    </AccessLayout>
  );
}
