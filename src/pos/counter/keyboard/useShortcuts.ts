import { useEffect, useEffectEvent } from "react";
import { openDialog } from "#app/scanner/openDialog";

/** Function keys of a page, by their names. They work from any field, but not through an open dialog. */
export function useShortcuts(actions: Readonly<Record<string, () => void>>): void {
  const press = useEffectEvent((key: string): boolean => {
    const action = actions[key];
    action?.();
    return action !== undefined;
  });

  useEffect(() => {
    function handleKeyDown(event: KeyboardEvent) {
      const hasModifier = event.ctrlKey || event.altKey || event.metaKey || event.shiftKey;
      if (event.repeat || hasModifier || openDialog()) return;
      if (press(event.key)) event.preventDefault();
    }
    window.addEventListener("keydown", handleKeyDown);
    return () => window.removeEventListener("keydown", handleKeyDown);
  }, []);
}
