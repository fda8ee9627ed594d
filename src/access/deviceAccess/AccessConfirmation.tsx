import { ShieldCheck } from "lucide-react";
import { AccessWaitingPanel } from "./AccessWaitingPanel";
import type { AdminCodeHandlers } from "./AdminLoginSection";
import { DeviceScreenShell } from "./DeviceScreenShell";
import type { DeviceAccessRequest } from "./useDeviceAccessRequest";
import { VerificationCodeForm } from "./VerificationCodeForm";

export interface AccessConfirmationProps {
  /** The address to which a code was sent; null while an administrator is being asked. */
  codeEmail: string | null;
  adminCode: AdminCodeHandlers;
  request: DeviceAccessRequest;
  onBack: () => void;
}

/** What is still missing before somebody whose password was right may come in. */
export function AccessConfirmation(props: AccessConfirmationProps) {
  const { codeEmail, adminCode, request, onBack } = props;
  return (
    <DeviceScreenShell
      icon={ShieldCheck}
      title="Confirmar acceso"
      message="Por seguridad, confirma tu identidad para continuar."
      statusLabel="Verificación"
    >
      {codeEmail !== null ? (
        <VerificationCodeForm
          email={codeEmail}
          onVerify={(code) => adminCode.verify(codeEmail, code)}
          onResend={() => adminCode.resend(codeEmail)}
          onBack={onBack}
        />
      ) : (
        <AccessWaitingPanel request={request} />
      )}
    </DeviceScreenShell>
  );
}
