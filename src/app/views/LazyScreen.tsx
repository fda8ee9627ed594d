import { FailedState } from "#app/widgets/FailedState";
import { type LazyPart, useLazyPart } from "../widgets/lazyPart";
import { ModuleLoadingSkeleton } from "./ModuleLoadingSkeleton";
import type { ViewContext } from "./viewContext";

interface ScreenProps {
  context: ViewContext;
}

/** A module's screen, whose code comes when somebody opens it. */
export function LazyScreen({ part, context }: ScreenProps & { part: LazyPart<ScreenProps> }) {
  const { Component, hasFailed, retry } = useLazyPart(part);
  if (Component) return <Component context={context} />;
  if (!hasFailed) return <ModuleLoadingSkeleton />;
  return (
    <FailedState
      title="No se pudo abrir este módulo"
      description="Revise la conexión a internet y vuelva a intentarlo. Lo demás sigue funcionando."
      onAction={retry}
    />
  );
}
