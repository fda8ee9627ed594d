import { errorMessage } from "./errorMessage";
import { showToast } from "./toasts";

/** Does what was pressed in a list and tells how it ended. Answers whether it succeeded. */
export async function tellOutcome(act: () => Promise<void>, success: string): Promise<boolean> {
  try {
    await act();
    showToast(success, "SUCCESS", 3500);
    return true;
  } catch (cause) {
    showToast(errorMessage(cause, "No se pudo completar la operación."), "ERROR", 6000);
    return false;
  }
}
