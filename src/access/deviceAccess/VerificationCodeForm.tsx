/*
 * Takes a six-digit code, hands it to the caller for checking and can ask for another one. Both
 * calls answer null for success or a sentence to show, and a rejected promise is turned into such
 * a sentence as well. They share one busy flag, so a check and a resend never overlap. A countdown
 * holds back the resend, and the caller decides what happens after success.
 */
import { useState } from "react";
import { SubmitButton } from "#app/widgets/ActionButton";
import { errorMessage } from "#app/widgets/errorMessage";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { AccessForm } from "../layout/AccessForm";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import {
  cleanCodeInput,
  codeLength,
  isSixDigitCode,
  trustDays,
} from "../remoteAdmin/adminCodeRules";
import { useResendCountdown } from "./useResendCountdown";

interface VerificationCodeFormProps {
  /**
   * Only shown here; the handlers get the code, or nothing, so they must know the account
   * themselves.
   */
  email: string;
  /** What the code is for, in a dialog that has a title of its own. */
  purpose?: string;
  /**
   * Replaces the button's usual text, though not the one shown while it is busy.
   */
  submitLabel?: string;
  /** Both answer the sentence to show, or null when it worked. */
  onVerify: (code: string) => Promise<string | null>;
  onResend: () => Promise<string | null>;
  /**
   * Unavailable while a call runs, so nobody leaves in the middle of a check.
   */
  onBack: () => void;
}

/** The code from a manager's e-mail, which makes this device trusted for his account. */
export function VerificationCodeForm({ email, ...props }: VerificationCodeFormProps) {
  const [code, setCode] = useState("");
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [isSentAgain, setIsSentAgain] = useState(false);
  const countdown = useResendCountdown();

  async function verify() {
    // The disabled button isn't enough: pressing Enter can submit the form too, so the rule is
    // checked again here.
    if (isBusy || !isSixDigitCode(code)) return;
    setIsBusy(true);
    setError(null);
    // Takes away the word of a new code, which would otherwise come back once a later error is
    // cleared.
    setIsSentAgain(false);
    const problem = await props.onVerify(code).catch(errorMessage);
    if (problem === null) return; // stays busy: the gate moves on
    setError(problem);
    // A refused code is removed, so the next try starts from an empty field.
    setCode("");
    setIsBusy(false);
  }

  async function resend() {
    // The same conditions as on the link, checked again before anything is sent.
    if (isBusy || countdown.secondsLeft > 0) return;
    setIsBusy(true);
    setError(null);
    const problem = await props.onResend().catch(errorMessage);
    setIsBusy(false);
    // Null after a success, which leaves the error cleared.
    setError(problem);
    setIsSentAgain(problem === null);
    // Only a code that was really sent starts the wait again; after a failure the user may retry
    // at once.
    if (problem === null) countdown.restart();
  }

  return (
    <AccessForm onSubmit={() => void verify()}>
      {!props.purpose && <h2>Código de verificación</h2>}
      <p>
        Enviamos un código de {codeLength} dígitos a <strong>{email}</strong>.{" "}
        {props.purpose ??
          `Con el código, este equipo queda de confianza ${trustDays} días para su cuenta.`}
      </p>
      {error && <Notice variant="danger">{error}</Notice>}
      {isSentAgain && !error && <Notice variant="success">Enviamos un código nuevo.</Notice>}
      <TextField
        label="Código"
        inputMode="numeric"
        autoComplete="one-time-code"
        enterKeyHint="go"
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        maxLength={10}
        value={code}
        onChange={(typed) => setCode(cleanCodeInput(typed))}
      />
      <SubmitButton
        label={isBusy ? "Verificando..." : (props.submitLabel ?? "Verificar y entrar")}
        size="lg"
        disabled={isBusy || !isSixDigitCode(code)}
      />
      <LinkRow>
        <LinkButton disabled={isBusy || countdown.secondsLeft > 0} onClick={() => void resend()}>
          {countdown.label}
        </LinkButton>
        <LinkButton disabled={isBusy} onClick={props.onBack}>
          Volver
        </LinkButton>
      </LinkRow>
    </AccessForm>
  );
}
