import { useEffect, useEffectEvent, useRef, useState } from "react";
import { errorMessage } from "#app/widgets/errorMessage";
import type { User } from "#core/db/records/user";
import { googleRefusal } from "#core/device/googleSignIn";
import type { TenantInvite } from "../invites/tenantInvites";
import type { AdminSignIn } from "../remoteAdmin/adminSignIn";
import { dropAddressParameter, readGoogleIntent } from "./googleReturn";

interface GoogleReturnHandlers {
  readonly enter: (keepsSession: boolean) => Promise<AdminSignIn>;
  readonly onUser: (user: User) => Promise<void>;
  readonly onInvites: (invites: readonly TenantInvite[]) => void;
  /** Shows the screen that creates a business. Answers false when the account isn't known well enough. */
  readonly onNewBusiness: () => Promise<boolean>;
}

const noBusinessText =
  "Esta cuenta de Google todavía no tiene un negocio en Zelto. Créalo con el enlace de abajo.";

/** Goes on where Google's page sent the person back to. */
export function useGoogleReturn(handlers: GoogleReturnHandlers) {
  const [intent] = useState(() => readGoogleIntent(location.search));
  const [isBusy, setIsBusy] = useState(intent !== null);
  const [notice, setNotice] = useState<string | null>(null);
  const hasStarted = useRef(false);

  const goOn = useEffectEvent(async () => {
    if (!intent || hasStarted.current) return;
    hasStarted.current = true;
    dropAddressParameter("google");
    const refusal = googleRefusal();
    if (refusal) {
      setNotice(refusal);
      return setIsBusy(false);
    }
    try {
      const result = await handlers.enter(intent === "registro");
      if (result.kind === "ENTERED") return await handlers.onUser(result.user); // stays busy: the gate goes away
      setNotice(await noticeOf(result));
    } catch (cause) {
      setNotice(errorMessage(cause));
    }
    setIsBusy(false);
  });

  async function noticeOf(
    result: Exclude<AdminSignIn, { kind: "ENTERED" }>,
  ): Promise<string | null> {
    switch (result.kind) {
      case "INVITED":
        handlers.onInvites(result.invites);
        return null; // once he has answered he is asked to sign in again
      case "CODE_REQUIRED":
        return "No se pudo verificar este equipo con Google. Entra con tu correo y contraseña.";
      case "NO_BUSINESS":
        return intent === "registro" && (await handlers.onNewBusiness()) ? null : noBusinessText;
      default:
        return result.error;
    }
  }

  useEffect(() => {
    void goOn();
  }, []);

  return { intent, isBusy, notice };
}
