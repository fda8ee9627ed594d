import { type ComponentType, useEffect, useState } from "react";

/** A part of the application whose code is fetched when it is first shown, or before that in a quiet moment. */
export class LazyPart<Props> {
  component: ComponentType<Props> | null = null;

  constructor(private readonly fetch: () => Promise<ComponentType<Props>>) {}

  async preload(): Promise<void> {
    this.component ??= await this.fetch();
  }
}

/** The component once its code is here. `hasFailed`: it couldn't be fetched; `retry` tries again. */
export function useLazyPart<Props>(part: LazyPart<Props>) {
  const [state, setState] = useState<"LOADING" | "READY" | "FAILED">("LOADING");

  useEffect(() => {
    if (state !== "LOADING") return;
    let isOver = false;
    part.preload().then(
      () => {
        if (!isOver) setState("READY");
      },
      (error: unknown) => {
        console.error("[modulos] No se pudo cargar una parte de la aplicación", error);
        if (!isOver) setState("FAILED");
      },
    );
    return () => {
      isOver = true;
    };
  }, [part, state]);

  return {
    Component: part.component,
    hasFailed: state === "FAILED",
    retry: () => setState("LOADING"),
  };
}
