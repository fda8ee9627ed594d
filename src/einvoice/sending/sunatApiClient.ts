import { resolveAppUrl } from "#app/host/nativeHost";
import { buildApiHeaders } from "#core/device/backendClient";
import { deviceHeaders, initDeviceIdentity } from "#core/device/deviceIdentity";
import { isOwnDevice } from "#core/device/deviceState";
import { parseSunatResponse, type ServiceResult } from "./serviceAnswerRules";

/** Where a document is handed in. One that the till has signed goes to "register-signed". */
export type DocumentEndpoint = "invoice" | "boleta" | "credit-note" | "register-signed";

const sunatRequestTimeoutMs = 60_000;

/** Hands documents to the e-invoicing service: as the device that it is, or with what its manager may. */
export class SunatApiClient {
  constructor(
    private readonly request: typeof fetch = (address, options) => fetch(address, options),
  ) {}

  /** Never throws: without a connection the service is unavailable. */
  async emit(endpoint: DocumentEndpoint, payload: object): Promise<ServiceResult> {
    try {
      const { company_id = "" } = payload as { readonly company_id?: string };
      const response = await this.request(resolveAppUrl(`/api/sunat/${endpoint}`), {
        method: "POST",
        headers: isOwnDevice() ? await ownHeaders() : await buildApiHeaders(company_id),
        body: JSON.stringify(payload),
        signal: AbortSignal.timeout(sunatRequestTimeoutMs),
      });
      const text = await response.text();
      return parseSunatResponse(response.status, parseJson(text));
    } catch {
      return { kind: "unavailable", message: "Sin conexion con el servicio de facturacion" };
    }
  }
}

async function ownHeaders(): Promise<Record<string, string>> {
  await initDeviceIdentity();
  return { "Content-Type": "application/json", ...deviceHeaders() };
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined; // a proxy's page, for example
  }
}
