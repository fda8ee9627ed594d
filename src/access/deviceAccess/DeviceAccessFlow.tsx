import type { ReactNode } from "react";
import type { GateOutcome } from "../signIn/gateLogin";
import type { AccessConfirmationProps } from "./AccessConfirmation";
import { forgetCredentials, rememberCredentials } from "./rememberedCredentials";
import { type AdminCodeHandlers, useCodeStep } from "./useCodeStep";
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
  const { onAccessGranted, deviceName } = props;
  const request = useDeviceAccessRequest(onAccessGranted);
  const codeStep = useCodeStep(props.adminCode);

  async function login(email: string, password: string): Promise<string | null> {
    const outcome = await props.onLogin(email, password);
    if (outcome.kind === "ERROR") return outcome.error;
    if (outcome.kind === "CODE_REQUIRED") codeStep.begin(email);
    if (outcome.kind === "REQUEST_ACCESS") {
      rememberCredentials(email, password);
      const isSent = await request.send({ email, password }, deviceName, outcome.businessId);
      if (!isSent) forgetCredentials();
    }
    return null;
  }

  if (codeStep.email !== null || request.pending) {
    return props.renderConfirmation({ codeStep, request });
  }
  const notice = codeStep.notice ?? request.notice;
  return props.renderLogin({ onLogin: login, isBusy: request.isBusy, notice });
}
