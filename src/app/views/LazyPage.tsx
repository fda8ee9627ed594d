import { BootSplash } from "#app/widgets/BootSplash";
import { FailedState } from "#app/widgets/FailedState";
import { type LazyPart, useLazyPart } from "../widgets/lazyPart";

/** A whole page whose code comes after that of the sign-in form. */
export function LazyPage<Props extends object>(props: Props & { part: LazyPart<Props> }) {
  const { Component, hasFailed, retry } = useLazyPart(props.part);
  if (Component) return <Component {...props} />;
  return hasFailed ? <MissingPart onRetry={retry} /> : <BootSplash />;
}

export const MissingPart = ({ onRetry }: { onRetry: () => void }) => (
  <main>
    <FailedState
      title="Falta una parte de la aplicación"
      description="Revise la conexión a internet y vuelva a intentarlo. No se perdió nada de lo guardado."
      onAction={onRetry}
    />
  </main>
);
