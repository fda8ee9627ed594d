import { useAction } from "#app/widgets/useAction";
import { useBriefly } from "#app/widgets/useBriefly";

/** Saves one policy of the store as soon as it is chosen, and then shows it everywhere. */
export function usePolicySave<Value>(
  write: (value: Value) => Promise<void>,
  onSaved: () => Promise<void>,
) {
  const [isSaved, setIsSaved] = useBriefly(3000);
  const { run, error } = useAction(async (value: Value) => {
    setIsSaved(false);
    await write(value);
    setIsSaved(true);
    await onSaved().catch((cause: unknown) => {
      throw new Error(
        "La opción quedó guardada. Vuelve a abrir la pantalla para ver los datos actualizados.",
        { cause },
      );
    });
  }, "No se pudo guardar la configuración.");
  return { save: run, isSaved, error };
}
