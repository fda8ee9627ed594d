import type { ReactNode } from "react";
import type { GateOutcome } from "../signIn/gateLogin";
import type { AccessConfirmationProps } from "./AccessConfirmation";
import type { AdminCodeHandlers } from "./AdminLoginSection";
import { normalizeEmail } from "./accessRequestRules";
import { forgetCredentials, rememberCredentials } from "./rememberedCredentials";
import { useCodeEmail } from "./useCodeEmail";
import { type OnAccessGranted, useDeviceAccessRequest } from "./useDeviceAccessRequest";

export interface LoginStep {
  /** Answers the sentence to show, or null. */
  readonly onLogin: (email: string, password: string) => Promise<string | null>;
  readonly isBusy: boolean;
  readonly notice: string | null;
}

interface DeviceAccessFlowProps {
  onAccessGranted: OnAccessGranted;
  onLogin: (email: string, password: string) => Promise<GateOutcome>;
  adminCode: AdminCodeHandlers;
  /** How this device is called where somebody has to let it in. */
  deviceName: string;
  renderLogin: (step: LoginStep) => ReactNode;
  renderConfirmation: (step: AccessConfirmationProps) => ReactNode;
}

/** From e-mail and password to a device that may work: at once, with a code, or when an administrator says so. */
export function DeviceAccessFlow(props: DeviceAccessFlowProps) {
  const { onAccessGranted, adminCode, deviceName } = props;
  const request = useDeviceAccessRequest(onAccessGranted);
  const [codeEmail, setCodeEmail] = useCodeEmail();

  async function login(email: string, password: string): Promise<string | null> {
    const outcome = await props.onLogin(email, password);
    if (outcome.kind === "ERROR") return outcome.error;
    if (outcome.kind === "CODE_REQUIRED") setCodeEmail(normalizeEmail(email));
    if (outcome.kind === "REQUEST_ACCESS") {
      rememberCredentials(email, password);
      const isSent = await request.send({ email, password }, deviceName, outcome.businessId);
      if (!isSent) forgetCredentials();
    }
    return null;
  }

  if (codeEmail !== null || request.pending) {
    const onBack = () => setCodeEmail(null);
    return props.renderConfirmation({ codeEmail, adminCode, request, onBack });
  }
  return props.renderLogin({ onLogin: login, isBusy: request.isBusy, notice: request.notice });
}
