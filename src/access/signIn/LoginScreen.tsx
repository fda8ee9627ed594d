import { useState } from "react";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { errorMessage } from "#app/widgets/errorMessage";
import { currentFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { AccessForm } from "../layout/AccessForm";
import { AccessHeading, AccessLayout, Divider } from "../layout/AccessLayout";
import { CurrentPasswordField, EmailField } from "../layout/CredentialFields";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import { GoogleLogo } from "./GoogleLogo";
import { startGoogleSignIn } from "./googleReturn";
import { RecoveryForm } from "./RecoveryForm";
import { useGoogleOffer } from "./useGoogleOffer";

interface LoginScreenProps {
  /** Answers the sentence to show, or null. */
  onCredentials: (email: string, password: string) => Promise<string | null>;
  notice: string | null;
  /** Something that went well before; shown while nothing is wrong. */
  goodNews: string | null;
  isBusy: boolean;
  /** Whose record is on its way to this device: he is signed in when it arrives. */
  pendingEmail: string | null;
  /** Opens the creation of a business; missing where none is offered. */
  onSignup: (() => void) | null;
}

export function LoginScreen({ onCredentials, notice, pendingEmail, ...props }: LoginScreenProps) {
  const [typedEmail, setTypedEmail] = useState(pendingEmail ?? ""); // for coming back from "¿Olvidaste tu contraseña?"
  const [isSending, setIsSending] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [isRecovering, setIsRecovering] = useState(false);
  const hasGoogle = useGoogleOffer();
  const isBusy = isSending || props.isBusy;
  const problem = error ?? notice;

  if (isRecovering) return <RecoveryForm onBack={() => setIsRecovering(false)} />;

  async function submit(values: FormData) {
    if (isBusy) return;
    const email = String(values.get("email"));
    const password = String(values.get("password"));
    if (!email.trim() || !password) return setError("Escribe tu correo y tu contraseña.");
    setError(null);
    setIsSending(true);
    setError(await onCredentials(email, password).catch(errorMessage));
    setIsSending(false);
  }

  function recover() {
    setError(null);
    setIsRecovering(true);
  }

  return (
    <AccessLayout>
      <AccessHeading title="Zelto">Inicia sesión en tu negocio</AccessHeading>
      <AccessForm onSubmit={(values) => void submit(values)}>
        {pendingEmail && (
          <Notice>
            Equipo aprobado. Bajando los datos del negocio para entrar como {pendingEmail}...
          </Notice>
        )}
        {problem && <Notice variant="danger">{problem}</Notice>}
        {props.goodNews && !problem && <Notice variant="success">{props.goodNews}</Notice>}
        {/* Both fields keep their own text: password managers fill them in while the page is still being made. */}
        <EmailField
          label="Correo electrónico"
          name="email"
          required
          // At a till people sign in all day. A touch screen would raise its keyboard.
          autoFocus={currentFormFactor() === "DESKTOP"}
          defaultValue={typedEmail}
          onChange={setTypedEmail}
        />
        <CurrentPasswordField label="Contraseña" name="password" placeholder="••••••••" required />
        <SubmitButton
          label={isBusy ? "Entrando..." : "Iniciar Sesión"}
          size="lg"
          disabled={isBusy}
        />
      </AccessForm>
      <LinkRow>
        <LinkButton onClick={recover}>¿Olvidaste tu contraseña?</LinkButton>
      </LinkRow>
      {hasGoogle && (
        <>
          <Divider />
          <ActionButton
            label="Continuar con Google"
            icon={GoogleLogo}
            variant="secondary"
            size="lg"
            disabled={isBusy}
            onClick={async () => setError(await startGoogleSignIn("login"))}
          />
        </>
      )}
      {props.onSignup && (
        <LinkRow>
          ¿Aún no tienes cuenta?
          <LinkButton onClick={props.onSignup}>Crea tu negocio</LinkButton>
        </LinkRow>
      )}
      <LinkRow>Autenticación local segura</LinkRow>
    </AccessLayout>
  );
}
