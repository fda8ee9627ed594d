import { type BackendClient, backendClient } from "#core/device/backendClient";
import { toCamelKeys } from "#core/device/keyCase";
import { isNetworkFailure } from "#core/device/networkFailure";
import type { Terminal } from "./cajaRules";

type TerminalReader = Pick<BackendClient, "from">;
type ProcedureCaller = Pick<BackendClient, "rpc">;

const columns = [
  ..."id tenant_id store_id fingerprint device_name status registered_at approved_at".split(" "),
  ..."last_seen_at os_info browser_info hardware_summary approved_by notes requested_by".split(" "),
  ..."requested_at platform device_class".split(" "),
];

/** The devices of the businesses that the caller may see, the newest first. */
export async function listTerminals(backend: TerminalReader = backendClient): Promise<Terminal[]> {
  const read = (names: readonly string[]) =>
    backend.from("terminals").select(names.join()).order("registered_at", { ascending: false });
  let answer = await read([...columns, "waiter_user_id"]);
  // A backend from before the waiters' phones lacks the column.
  if (answer.error?.message.includes("waiter_user_id")) answer = await read(columns);
  if (answer.error) throw backendFailure(answer.error);
  return toCamelKeys(answer.data) as Terminal[];
}

/**
 * Devices that were let in and haven't heard of it yet; for whoever runs the platform also those that ask for it. Each
 * stands under the id of its request.
 */
export const listWaitingDevices = async (): Promise<Terminal[]> =>
  toCamelKeys(await callDeviceProcedure("waiting_devices", {})) as Terminal[];

/** Runs a procedure on a device and gives its answer, or fails with the backend's sentence. */
export async function callDeviceProcedure(
  procedure: string,
  parameters: Readonly<Record<string, unknown>>,
  backend: ProcedureCaller = backendClient,
): Promise<unknown> {
  const { data, error } = await backend.rpc(procedure, parameters);
  if (error) throw backendFailure(error);
  return data;
}

const backendFailure = ({ message }: { readonly message: string }): Error =>
  new Error(isNetworkFailure(message) ? "Sin conexión con la nube. Intente de nuevo." : message);
