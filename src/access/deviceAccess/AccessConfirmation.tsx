/*
 * Shows one of two ways to confirm a sign-in inside the same page frame: a form for a code sent by
 * e-mail, or a panel that waits for an administrator's answer. The address in `codeStep` decides,
 * so the code form wins if a request is pending as well.
 */
import { ShieldCheck } from "lucide-react";
import { AccessWaitingPanel } from "./AccessWaitingPanel";
import { DeviceScreenShell } from "./DeviceScreenShell";
import type { CodeStep } from "./useCodeStep";
import type { DeviceAccessRequest } from "./useDeviceAccessRequest";
import { VerificationCodeForm } from "./VerificationCodeForm";

export interface AccessConfirmationProps {
  /** Without an address an administrator is being asked. */
  codeStep: CodeStep;
  /**
   * Used only while `codeStep` has no address; `DeviceAccessFlow` then renders this page only with
   * a pending request.
   */
  request: DeviceAccessRequest;
}

/** What is still missing before somebody whose password was right may come in. */
export function AccessConfirmation({ codeStep, request }: AccessConfirmationProps) {
  return (
    <DeviceScreenShell
      icon={ShieldCheck}
      title="Confirmar acceso"
      message="Por seguridad, confirma tu identidad para continuar."
      statusLabel="Verificación"
    >
      {codeStep.email !== null ? (
        <VerificationCodeForm
          email={codeStep.email}
          onVerify={codeStep.verify}
          onResend={codeStep.resend}
          onBack={codeStep.goBack}
        />
      ) : (
        <AccessWaitingPanel request={request} />
      )}
    </DeviceScreenShell>
  );
}
