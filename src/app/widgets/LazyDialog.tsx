/*
 * Puts off loading a dialog's code until isOpen is first true, then keeps the dialog mounted while
 * the caller toggles isOpen.
 */
import { useId, useState } from "react";
import { FailedState } from "./FailedState";
import { type LazyPart, useLazyPart } from "./lazyPart";
import { ModalShell } from "./ModalShell";

interface DialogProps {
  isOpen: boolean;
  onClose: () => void;
}

/** A dialog whose code comes when it is first opened. From then on it stays, with what was typed in it. */
export function LazyDialog<Props extends DialogProps>(props: Props & { part: LazyPart<Props> }) {
  const [wasOpened, setWasOpened] = useState(false);
  // Set during render, so React renders again at once without an effect; the check on wasOpened
  // keeps this from looping.
  if (props.isOpen && !wasOpened) setWasOpened(true);
  return wasOpened && <OpenedDialog {...props} />;
}

function OpenedDialog<Props extends DialogProps>(props: Props & { part: LazyPart<Props> }) {
  const { Component, hasFailed, retry } = useLazyPart(props.part);
  const id = useId();
  // Rendered even when isOpen is false: unmounting it would lose its state.
  if (Component) return <Component {...props} />;
  // Nothing shows while the code loads, nor after a failure once the dialog was closed.
  if (!hasFailed || !props.isOpen) return null;
  return (
    <ModalShell id={id} title="Falta una parte de la aplicación" onClose={props.onClose}>
      <FailedState
        title="No se pudo abrir esta ventana"
        description="Revise la conexión a internet y vuelva a intentarlo. No se perdió nada de lo que estaba haciendo."
        onAction={retry}
      />
    </ModalShell>
  );
}
