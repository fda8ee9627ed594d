import { MonitorX } from "lucide-react";
import { useEffect, useEffectEvent, useId, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { useFormFactor } from "#app/widgets/formFactor";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { isWaiterDevice } from "#core/device/deviceState";
import { cajaBlockedOffer, cajaBlockedText, cajaBlockedTitle } from "./cajaBlockedRules";
import type { CajaActivation } from "./useCajaActivation";

interface CajaBlockedDialogProps {
  activation: CajaActivation;
  /** The device is a cash register now. */
  onActivated: () => void;
  onClose: () => void;
}

/** Shown to whoever wants to charge, open a shift or move cash on a device that is no cash register. */
export function CajaBlockedDialog({ activation, ...props }: CajaBlockedDialogProps) {
  const { onClose } = props;
  const { canSelfApprove, canSendNotice, isBlocked, isNoticeSent } = activation;
  const { formFactor } = useFormFactor();
  const caja = {
    isPhone: formFactor === "PHONE",
    isWaiterDevice: isWaiterDevice(),
    canSelfApprove,
    canSendNotice,
    isNoticeSent,
  };
  const offer = cajaBlockedOffer(caja);

  const [wasBlocked] = useState(isBlocked);
  const goOn = useEffectEvent(props.onActivated);
  useEffect(() => {
    if (wasBlocked && !isBlocked) goOn();
  }, [wasBlocked, isBlocked]);

  const activate = useAction(async () => refuse(await activation.selfApprove()));
  const notify = useAction(async () => refuse(await activation.sendNotice()));
  const isBusy = activate.isRunning || notify.isRunning;
  const error = activate.error ?? notify.error ?? activation.noticeOutcome;

  return (
    <ModalShell
      id={useId()}
      title={cajaBlockedTitle(caja)}
      icon={MonitorX}
      onClose={onClose}
      isBusy={isBusy}
      footer={
        <>
          {error && <Notice variant="danger">{error}</Notice>}
          <ActionButton
            label={offer ? "Ahora no" : "Entendido"}
            variant={offer ? "secondary" : "primary"}
            isBusy={isBusy}
            onClick={onClose}
          />
          {offer === "ACTIVATE" && (
            <ActionButton
              label={activate.isRunning ? "Activando..." : "Activar este equipo como caja"}
              isBusy={isBusy}
              onClick={() => void activate.run()}
            />
          )}
          {offer === "NOTICE" && (
            <ActionButton
              label={notify.isRunning ? "Enviando..." : "Enviar aviso al administrador"}
              isBusy={isBusy}
              onClick={() => void notify.run()}
            />
          )}
        </>
      }
    >
      <p>{cajaBlockedText(caja)}</p>
    </ModalShell>
  );
}

function refuse(problem: string | null): void {
  if (problem) throw new Error(problem);
}
