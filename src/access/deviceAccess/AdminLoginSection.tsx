/*
 * Offers an administrator's sign-in that starts as a mere link, opens into a form for e-mail and
 * password and, if the login asks for it, goes on to a code form. `useCodeStep` holds the address
 * the code went to, and that address picks the form. The login form reports a sent code through
 * `onCodeSent`, which sets the code step going.
 */
import { useState } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { errorMessage } from "#app/widgets/errorMessage";
import { Notice } from "#app/widgets/Notice";
import { AccessForm } from "../layout/AccessForm";
import { CurrentPasswordField, EmailField } from "../layout/CredentialFields";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import type { GateOutcome } from "../signIn/gateLogin";
import { type AdminCodeHandlers, useCodeStep } from "./useCodeStep";
import { VerificationCodeForm } from "./VerificationCodeForm";

interface AdminLoginSectionProps {
  onLogin: (email: string, password: string) => Promise<GateOutcome>;
  adminCode: AdminCodeHandlers;
}

/** Lets a manager see his business on a device that still waits to be let in. */
export function AdminLoginSection({ onLogin, adminCode }: AdminLoginSectionProps) {
  const codeStep = useCodeStep(adminCode);
  // Read on the first render only: a code step already under way then opens the section at once,
  // without a click on the link.
  const [isOpen, setIsOpen] = useState(codeStep.email !== null);

  if (!isOpen) {
    return (
      <LinkRow>
        <LinkButton onClick={() => setIsOpen(true)}>Entrar como administrador</LinkButton>
      </LinkRow>
    );
  }
  if (codeStep.email !== null) {
    return (
      <VerificationCodeForm
        email={codeStep.email}
        onVerify={codeStep.verify}
        onResend={codeStep.resend}
        onBack={codeStep.goBack}
      />
    );
  }
  // The code form takes this form's place, so coming back from it mounts a new one, with empty
  // fields and the notice of that moment.
  return <AdminLoginForm onLogin={onLogin} notice={codeStep.notice} onCodeSent={codeStep.begin} />;
}

interface AdminLoginFormProps extends Pick<AdminLoginSectionProps, "onLogin"> {
  notice: string | null;
  onCodeSent: (email: string) => void;
}

function AdminLoginForm({ onLogin, notice, onCodeSent }: AdminLoginFormProps) {
  const [email, setEmail] = useState("");
  const [password, setPassword] = useState("");
  const [isBusy, setIsBusy] = useState(false);
  // The notice is only the first value. A later change of the prop doesn't show while the form
  // stays mounted, and the next attempt clears it.
  const [error, setError] = useState(notice);

  async function submit() {
    if (isBusy) return;
    setIsBusy(true);
    setError(null);
    // A rejected login becomes an ERROR outcome, so the lines below run in that case too and the
    // form doesn't stay busy.
    const outcome = await onLogin(email, password).catch(
      (cause: unknown): GateOutcome => ({ kind: "ERROR", error: errorMessage(cause) }),
    );
    // The password is dropped whatever the outcome; the e-mail stays for another try.
    setPassword("");
    if (outcome.kind === "ENTERED") return; // stays busy: the gate goes away
    setIsBusy(false);
    // `email` is the one this submit was called with, even if the field was edited while the login
    // ran.
    if (outcome.kind === "CODE_REQUIRED") onCodeSent(email);
    if (outcome.kind === "ERROR") setError(outcome.error);
  }

  return (
    <AccessForm onSubmit={() => void submit()}>
      <h2>Entrar como administrador</h2>
      <p>
        Necesita internet. Podrá ver y gestionar el negocio, pero no cobrar: este equipo no es una
        caja.
      </p>
      {error && <Notice variant="danger">{error}</Notice>}
      <EmailField label="Correo" required value={email} onChange={setEmail} />
      <CurrentPasswordField label="Contraseña" required value={password} onChange={setPassword} />
      <SubmitButton label={isBusy ? "Entrando..." : "Entrar"} size="lg" isBusy={isBusy} />
    </AccessForm>
  );
}
