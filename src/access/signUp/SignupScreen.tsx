import { useRef, useState } from "react";
import { ConsentCheckboxes } from "#admin/legal/ConsentCheckboxes";
import {
  type ConsentSelection,
  consentItems,
  missingRequiredConsents,
} from "#admin/legal/consents";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { errorMessage } from "#app/widgets/errorMessage";
import { currentFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { PasswordField } from "#app/widgets/TextField";
import { UnsavedPageQuestion } from "#app/widgets/UnsavedQuestion";
import { usePageBack } from "#app/widgets/usePageBack";
import { normalizeEmail } from "#core/emailRules";
import { AccessForm } from "../layout/AccessForm";
import { AccessHeading, AccessLayout, Divider } from "../layout/AccessLayout";
import { EmailField } from "../layout/CredentialFields";
import { LinkButton, LinkRow } from "../layout/LinkButton";
import { GoogleLogo } from "../signIn/GoogleLogo";
import { startGoogleSignIn } from "../signIn/googleReturn";
import { useGoogleOffer } from "../signIn/useGoogleOffer";
import { BusinessFields, NameFields, PhoneField } from "./PersonFields";
import { forgetPendingSignup, readPendingSignup, savePendingSignup } from "./pendingSignup";
import { SignupCodeStep } from "./SignupCodeStep";
import {
  hasErrors,
  type SignupErrors,
  type SignupForm,
  signupDefaults,
  validateSignup,
} from "./signupRules";
import { signupService } from "./signupService";

interface SignupScreenProps {
  /** Enters the new business. Answers the sentence to show, or null. */
  onEnter: () => Promise<string | null>;
  onBack: () => void;
}

/** Creates an account and its business. */
export function SignupScreen({ onEnter, onBack }: SignupScreenProps) {
  const [pending] = useState(readPendingSignup);
  const [form, setForm] = useState<SignupForm>(
    pending ? { ...signupDefaults, ...pending.person, email: pending.email } : signupDefaults,
  );
  const [consents, setConsents] = useState<ConsentSelection>(pending?.consents ?? {});
  const [isCodeSent, setIsCodeSent] = useState(pending !== null);
  const [asksPassword, setAsksPassword] = useState(pending !== null);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // A code works once: what fails after it is repeated without.
  const account = useRef<{ readonly email: string; readonly id: string } | null>(null);
  const email = normalizeEmail(form.email);

  async function createAccount() {
    setAsksPassword(false);
    if (account.current?.email === email) return setIsCodeSent(true);
    account.current = null;
    setIsBusy(true);
    setError(null);
    const created = await signupService.createSignupAccount(form);
    if (created.ok) {
      savePendingSignup(form, consents);
      setIsCodeSent(true);
    } else setError(created.error);
    setIsBusy(false);
  }

  async function createBusiness(code: string) {
    if (isBusy) return;
    setIsBusy(true);
    setError(null);
    setError(await confirmAndRegister(code).catch(errorMessage));
    setIsBusy(false);
  }

  async function confirmAndRegister(code: string): Promise<string | null> {
    if (!account.current) {
      const verified = await signupService.verifySignupCode(email, code);
      if (!verified.ok) return verified.error;
      account.current = { email, id: verified.value };
    }
    const secured = await signupService.setPassword(form.password);
    if (!secured.ok) return secured.error;
    forgetPendingSignup(); // from here on he comes back with e-mail and password
    const isPhone = currentFormFactor() === "PHONE";
    const { id } = account.current;
    const registered = await signupService.registerBusiness(form, id, consents, isPhone);
    return registered.ok ? onEnter() : registered.error;
  }

  async function resend() {
    const sent = await signupService.resendSignupCode(email);
    if (sent.ok) savePendingSignup(form, consents);
    setError(sent.ok ? null : sent.error);
    return sent.ok;
  }

  if (isCodeSent) {
    return (
      <SignupCodeStep
        email={email}
        error={error}
        isBusy={isBusy}
        password={asksPassword ? form.password : null}
        onPassword={(password) => setForm((current) => ({ ...current, password }))}
        onSubmit={createBusiness}
        onResend={resend}
        onBack={() => {
          setError(null);
          setIsCodeSent(false);
          forgetPendingSignup();
        }}
      />
    );
  }
  return (
    <SignupFormStep
      form={form}
      onChange={(changes) => setForm((current) => ({ ...current, ...changes }))}
      consents={consents}
      onConsent={(type, isTicked) => setConsents((current) => ({ ...current, [type]: isTicked }))}
      error={error}
      onError={setError}
      isBusy={isBusy}
      onSubmit={createAccount}
      onBack={onBack}
    />
  );
}

interface SignupFormStepProps {
  form: SignupForm;
  onChange: (changes: Partial<SignupForm>) => void;
  consents: ConsentSelection;
  onConsent: Parameters<typeof ConsentCheckboxes>[0]["onChange"];
  error: string | null;
  onError: (error: string | null) => void;
  isBusy: boolean;
  onSubmit: () => Promise<void>;
  onBack: () => void;
}

function SignupFormStep({ form, onChange, consents, isBusy, ...props }: SignupFormStepProps) {
  const [errors, setErrors] = useState<SignupErrors>({});
  const [showsMissing, setShowsMissing] = useState(false);
  const hasGoogle = useGoogleOffer();
  const goBack = usePageBack(props.onBack);

  function submit() {
    if (isBusy) return;
    const found = validateSignup(form);
    setErrors(found);
    setShowsMissing(true);
    const isMissing = missingRequiredConsents(consentItems, consents).length > 0;
    if (!hasErrors(found) && !isMissing) void props.onSubmit();
  }

  return (
    <AccessLayout>
      <AccessHeading title="Crea tu negocio en Zelto">
        En dos minutos estás vendiendo. Empieza por tu cuenta.
      </AccessHeading>
      {props.error && <Notice variant="danger">{props.error}</Notice>}
      {hasGoogle && (
        <>
          <ActionButton
            label="Registrarme con Google"
            icon={GoogleLogo}
            variant="secondary"
            size="lg"
            disabled={isBusy}
            onClick={async () => props.onError(await startGoogleSignIn("registro"))}
          />
          <Divider />
        </>
      )}
      <AccessForm onSubmit={submit}>
        <NameFields person={form} errors={errors} onChange={onChange} />
        <EmailField
          label="Correo electrónico"
          autoComplete="email"
          required
          value={form.email}
          onChange={(email) => onChange({ email })}
          error={errors.email}
        />
        <PhoneField person={form} errors={errors} onChange={onChange} />
        <PasswordField
          label="Contraseña"
          placeholder="Mínimo 8 caracteres"
          autoComplete="new-password"
          required
          value={form.password}
          onChange={(password) => onChange({ password })}
          error={errors.password}
        />
        <BusinessFields person={form} onChange={onChange} />
        <ConsentCheckboxes
          selection={consents}
          onChange={props.onConsent}
          showErrors={showsMissing}
        />
        <SubmitButton
          label={isBusy ? "Enviando código..." : "Crear mi negocio"}
          size="lg"
          isBusy={isBusy}
        />
      </AccessForm>
      <LinkRow>
        <LinkButton onClick={goBack}>Ya tengo cuenta: iniciar sesión</LinkButton>
      </LinkRow>
      <UnsavedPageQuestion isHolding={form !== signupDefaults} />
    </AccessLayout>
  );
}
