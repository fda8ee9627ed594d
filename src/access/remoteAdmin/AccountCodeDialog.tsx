import { useEffect, useSyncExternalStore } from "react";
import { codeNeededText, proveAccountBy } from "#core/device/accountProof";
import { VerificationCodeForm } from "../deviceAccess/VerificationCodeForm";
import { AlertPanel } from "../layout/AlertPanel";
import { accountCodeQuestion, askForAccountCode, enterAccountCode } from "./accountCode";
import { sendAdminCode } from "./adminCode";

/** Comes up over whatever a manager was doing when the backend wanted a code from his e-mail, and lets it go on. */
export function AccountCodeDialog() {
  const question = useSyncExternalStore(accountCodeQuestion.subscribe, accountCodeQuestion.current);
  useEffect(() => proveAccountBy(askForAccountCode), []);
  if (!question) return null;

  const { asked: email, answer } = question;
  async function verify(code: string): Promise<string | null> {
    const problem = await enterAccountCode(email, code);
    if (problem === null) answer(null);
    return problem;
  }
  return (
    <AlertPanel title="Confirma que eres tú">
      <VerificationCodeForm
        email={email}
        purpose="Así nadie que solo sepa tu contraseña da accesos ni firma comprobantes en tu nombre."
        submitLabel="Verificar y seguir"
        onVerify={verify}
        onResend={() => sendAdminCode(email)}
        onBack={() => answer(codeNeededText)}
      />
    </AlertPanel>
  );
}
