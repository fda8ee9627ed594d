import { useEffect, useState } from "react";
import type { LoginStep } from "#access/deviceAccess/DeviceAccessFlow";
import { LoginScreen } from "#access/signIn/LoginScreen";
import { usePendingCredentialLogin } from "#access/signIn/usePendingCredentialLogin";
import { SignupScreen } from "#access/signUp/SignupScreen";
import { signupService } from "#access/signUp/signupService";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";

interface LoginStepScreenProps extends LoginStep {
  /** The store for which this device is approved, or null. */
  deviceTenantId: TenantId | null;
  offersSignup: boolean;
  startsWithSignup: boolean;
  /** A business was created here, and its owner is in. */
  onNewBusiness: () => Promise<void>;
  onUser: (user: User) => Promise<void>;
}

/** Signing in, and beside it the creation of a business while new ones are welcome. */
export function LoginStepScreen(props: LoginStepScreenProps) {
  const { onLogin, isBusy, notice, deviceTenantId, offersSignup, onNewBusiness, onUser } = props;
  const [isSigningUp, setIsSigningUp] = useState(props.startsWithSignup);
  const [isSignupOpen, setIsSignupOpen] = useState(false);
  const pending = usePendingCredentialLogin(deviceTenantId, onUser);

  useEffect(() => {
    void signupService.isSignupOpen().then((isOpen) => {
      setIsSignupOpen(isOpen === true);
      if (isOpen === false) setIsSigningUp(false);
    });
  }, []);

  async function enterNewBusiness(email: string, password: string): Promise<string | null> {
    const problem = await onLogin(email, password);
    // The device is registered already: without asking it would count as none for a minute.
    if (problem === null) void onNewBusiness();
    return problem;
  }

  if (isSigningUp) {
    return <SignupScreen onEnter={enterNewBusiness} onBack={() => setIsSigningUp(false)} />;
  }
  return (
    <LoginScreen
      onCredentials={onLogin}
      notice={pending.error ?? notice}
      isBusy={isBusy}
      pendingEmail={pending.pendingEmail}
      onSignup={isSignupOpen && offersSignup ? () => setIsSigningUp(true) : null}
    />
  );
}
