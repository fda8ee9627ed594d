import { tellOtherDevices } from "#app/sync/otherDevices";
import { useAction } from "#app/widgets/useAction";

/** A change of an order: the other devices hear of it at once. */
export const useServiceAction = <Inputs extends unknown[] = []>(
  operation: (...inputs: Inputs) => Promise<void>,
) =>
  useAction(async (...inputs: Inputs) => {
    await operation(...inputs);
    tellOtherDevices();
  });
