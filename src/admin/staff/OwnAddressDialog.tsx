/*
 * Moves the signed-in user's account to a new address in two steps: a code is sent there, then it
 * is typed in. `sentTo` tells the steps apart and picks the field, the button text, the condition
 * for submitting and the action. Both steps get a problem back as text and throw it, so that it
 * reaches the action as an error. Nothing sets `sentTo` back to null, so a different address means
 * opening the dialog anew.
 */
import { Mail } from "lucide-react";
import { useState } from "react";
import { enterAddressCode, sendAddressCode } from "#access/remoteAdmin/accountCode";
import { cleanCodeInput, isSixDigitCode } from "#access/remoteAdmin/adminCodeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { TextField } from "#app/widgets/TextField";
import { showToast } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import { isEmail, normalizeEmail } from "#core/emailRules";
import { emailTakenText } from "./staffChangeRules";

interface OwnAddressDialogProps {
  onClose: () => void;
  onChanged: () => void;
}

/** A manager gives her account another address, once she has shown by a code that it is hers. */
export function OwnAddressDialog({ onClose, onChanged }: OwnAddressDialogProps) {
  const { user } = useSession();
  const [typed, setTyped] = useState("");
  // The normalized address that the code went to. `confirm` uses this rather than `typed`, so the
  // code and the change concern the same address.
  const [sentTo, setSentTo] = useState<string | null>(null);
  const [code, setCode] = useState("");

  const send = useAction(async () => {
    const address = normalizeEmail(typed);
    // Asked before sending, so no code goes to an address that is already registered.
    if (await serviceRegistry.users.isEmailRegistered(address)) throw new Error(emailTakenText);
    const problem = await sendAddressCode(address);
    if (problem) throw new Error(problem);
    // Set last: after a failure the dialog stays on the address field.
    setSentTo(address);
  });
  const confirm = useAction(async () => {
    // Narrows the type; the form gets `confirm` only once an address is set.
    if (!sentTo) return;
    const problem = await enterAddressCode(sentTo, code);
    if (problem) throw new Error(problem);
    // Runs only after the code was accepted. If it throws, there is no toast and neither callback
    // is called.
    await serviceRegistry.users.followAddress(user, sentTo);
    showToast(`Desde ahora entras con ${sentTo}.`);
    onChanged();
    onClose();
  });

  return (
    <FormDialog
      title="Cambiar mi correo"
      icon={Mail}
      submitLabel={sentTo ? "Confirmar correo" : "Enviar código"}
      canSubmit={sentTo ? isSixDigitCode(code) : isEmail(typed)}
      action={sentTo ? confirm : send}
      onClose={onClose}
    >
      {sentTo ? (
        <>
          <p>
            Enviamos un código de 6 dígitos a <strong>{sentTo}</strong>. Hasta que lo escribas,
            entras con {user.email}.
          </p>
          <TextField
            key="code"
            label="Código"
            inputMode="numeric"
            autoComplete="one-time-code"
            maxLength={10}
            value={code}
            onChange={(text) => setCode(cleanCodeInput(text))}
          />
        </>
      ) : (
        <TextField
          key="address"
          label="Correo nuevo"
          type="email"
          placeholder="nombre@ejemplo.pe"
          hint="Con él entrarás a Zelto desde todos tus equipos."
          value={typed}
          onChange={setTyped}
        />
      )}
    </FormDialog>
  );
}
