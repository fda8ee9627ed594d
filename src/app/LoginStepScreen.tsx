import { useEffect, useState } from "react";
import type { LoginStep } from "#access/deviceAccess/DeviceAccessFlow";
import { LoginScreen } from "#access/signIn/LoginScreen";
import { usePendingCredentialLogin } from "#access/signIn/usePendingCredentialLogin";
import { areNewBusinessesWelcome } from "#access/signUp/newOwner";
import { readPendingSignup } from "#access/signUp/pendingSignup";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { gatePages } from "./laterParts";
import { LazyPage } from "./views/LazyPage";

interface LoginStepScreenProps extends LoginStep {
  goodNews: string | null;
  /** The store for which this device is approved, or null. */
  deviceTenantId: TenantId | null;
  offersSignup: boolean;
  startsWithSignup: boolean;
  /** Lets the owner of a business that was created here in. Answers the sentence to show, or null. */
  enterNewBusiness: () => Promise<string | null>;
  onUser: (user: User) => Promise<void>;
}

/** Signing in, and beside it the creation of a business while new ones are welcome. */
export function LoginStepScreen(props: LoginStepScreenProps) {
  const { onLogin, isBusy, notice, deviceTenantId, offersSignup, onUser } = props;
  const [isSigningUp, setIsSigningUp] = useState(
    () => props.startsWithSignup || (offersSignup && readPendingSignup() !== null),
  );
  const [isSignupOpen, setIsSignupOpen] = useState(false);
  const pending = usePendingCredentialLogin(deviceTenantId, onUser);

  useEffect(() => {
    void areNewBusinessesWelcome().then((isOpen) => {
      setIsSignupOpen(isOpen === true);
      if (isOpen === false) setIsSigningUp(false);
    });
  }, []);

  if (isSigningUp) {
    return (
      <LazyPage
        part={gatePages.signup}
        onEnter={props.enterNewBusiness}
        onBack={() => setIsSigningUp(false)}
      />
    );
  }
  return (
    <LoginScreen
      onCredentials={onLogin}
      notice={pending.error ?? notice}
      goodNews={props.goodNews}
      isBusy={isBusy}
      pendingEmail={pending.pendingEmail}
      onSignup={isSignupOpen && offersSignup ? () => setIsSigningUp(true) : null}
    />
  );
}
