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
  const [settled, setSettled] = useState<LazyPart<Props> | null>(null);
  const isSettled = settled === part;

  useEffect(() => {
    if (isSettled) return;
    let isOver = false;
    const settle = () => {
      if (!isOver) setSettled(part);
    };
    part.preload().then(settle, (error: unknown) => {
      console.error("[modulos] No se pudo cargar una parte de la aplicación", error);
      settle();
    });
    return () => {
      isOver = true;
    };
  }, [part, isSettled]);

  return {
    Component: part.component,
    hasFailed: isSettled && part.component === null,
    retry: () => setSettled(null),
  };
}
