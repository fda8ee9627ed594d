import { type Answer, failed } from "#core/answer";
import type { DeviceHeaders } from "#core/device/deviceIdentity";
import { isNetworkFailure } from "#core/device/networkFailure";

/** How the backend answered a request for access. */
export type AccessAnswer<Value> = Answer<
  Value,
  {
    /** E-mail and password belong to nobody. */
    readonly badCredentials?: true;
  }
>;

export const unconfirmed = failed("La nube no confirmó la solicitud.");

export const offline = failed(
  "Sin conexión con la nube. Conecte el equipo a internet para pedir acceso.",
);

/** What the screen says of a call that failed. */
export const accessFailure = (message: string) =>
  isNetworkFailure(message) ? offline : failed(message);

/** The same for a call that ended in an exception. */
export const accessException = (cause: unknown) =>
  accessFailure((cause instanceof Error && cause.message) || "No se pudo completar la solicitud.");

interface HeaderSetter {
  setHeader(name: string, value: string): this;
}

/** Lets a call speak for another identity of this device than the one in use. */
export function withHeaders<Call extends HeaderSetter>(
  call: Call,
  headers: DeviceHeaders | undefined,
): Call {
  return Object.entries(headers ?? {}).reduce(
    (prepared, [name, value]) => prepared.setHeader(name, value),
    call,
  );
}
