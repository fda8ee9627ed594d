import { resolveAppUrl } from "#app/host/nativeHost";
import type { TenantId } from "#core/db/records/ids";
import type { BackendClient } from "#core/device/backendClient";
import type { SyncManager } from "#core/sync/syncManager";
import { asObject, serviceErrorMessage } from "../sending/serviceAnswerRules";
import { parseSigningKeyResponse } from "../signingKeyAnswer";
import type { SigningKeyStore } from "../signingKeyStore";
import type { SunatEnvironments } from "../sunatEnvironments";
import { bytesToBase64 } from "../ubl/xmlSignature";
import {
  type CertificateStatus,
  type CompanyBillingConfig,
  type CompanyBillingForm,
  companyBillingBody,
  type DeviceSigningStatus,
  noCertificate,
  parseCertificateStatus,
  parseCompanyBillingConfig,
} from "./companyBillingRules";

interface ServiceAnswer {
  readonly status: number;
  readonly body: Readonly<Record<string, unknown>>;
}

/** Registers the company that issues a store's documents, and lets this till sign them. */
export class CompanyBillingService {
  constructor(
    private readonly backend: Pick<BackendClient, "auth" | "fetch" | "rpc">,
    private readonly keys: SigningKeyStore,
    private readonly environments: SunatEnvironments,
    private readonly sync: Pick<SyncManager, "requestCloudSync">,
  ) {}

  /** No company for a store that never registered one; perhaps a sister store of the same RUC has. */
  async loadConfig(storeId: TenantId): Promise<{
    readonly company: CompanyBillingConfig | null;
    readonly sister: CompanyBillingConfig | null;
  }> {
    // The service must know that the account works on a device that the backend may trust.
    const { error } = await this.backend.rpc("start_remote_admin_session");
    if (error) throw new Error(error.message);
    const answer = await this.call(storeId, "config", "GET");
    const { sister } = answer.body;
    return answer.status === 404
      ? { company: null, sister: sister ? parseCompanyBillingConfig(sister) : null }
      : { company: await this.keepEnvironment(storeId, answer), sister: null };
  }

  async saveConfig(
    storeId: TenantId,
    form: CompanyBillingForm,
    isProductionConfirmed: boolean,
  ): Promise<{ readonly company: CompanyBillingConfig; readonly isSolUnchecked: boolean }> {
    const body = companyBillingBody(form, isProductionConfirmed);
    const answer = await this.call(storeId, "config", "PUT", body);
    this.sync.requestCloudSync(storeId);
    return {
      company: await this.keepEnvironment(storeId, answer),
      isSolUnchecked: answer.body.is_sol_unchecked === true,
    };
  }

  /** Sales are numbered by it from now on. */
  private async keepEnvironment(
    storeId: TenantId,
    answer: ServiceAnswer,
  ): Promise<CompanyBillingConfig> {
    requireStatus(answer, 200);
    const company = parseCompanyBillingConfig(answer.body.company);
    this.environments.rememberSunatEnvironment(storeId, company.environment);
    await this.environments.saveTenantSunatEnvironment(storeId, company.environment);
    return company;
  }

  async loadCertificate(storeId: TenantId): Promise<CertificateStatus> {
    const answer = await this.call(storeId, "certificate", "GET");
    if (answer.status === 404) return noCertificate;
    requireStatus(answer, 200);
    return parseCertificateStatus(answer.body.certificate);
  }

  /** The password goes with the file, and stays nowhere. */
  async uploadCertificate(
    storeId: TenantId,
    file: Blob,
    password: string,
  ): Promise<CertificateStatus> {
    const answer = await this.call(storeId, "certificate", "PUT", {
      certificate_base64: bytesToBase64(await file.arrayBuffer()),
      certificate_password: password,
    });
    requireStatus(answer, 200);
    this.sync.requestCloudSync(storeId); // with a certificate the store may issue real documents
    return { ...parseCertificateStatus(answer.body.certificate), configured: true };
  }

  async enableSigning(storeId: TenantId, deviceLabel: string): Promise<void> {
    const device_label = deviceLabel.trim();
    const answer = await this.call(storeId, "signing-key", "POST", { device_label });
    requireStatus(answer, 200, 201);
    await this.keys.saveSigningKey(storeId, parseSigningKeyResponse(answer.body), device_label);
  }

  disableSigning(storeId: TenantId): Promise<void> {
    return this.keys.removeSigningKey(storeId);
  }

  async readSigningStatus(storeId: TenantId): Promise<DeviceSigningStatus | null> {
    const key = await this.keys.findSigningKey(storeId);
    if (!key) return null;
    const { deviceLabel, expiresAt, issuer } = key;
    return { deviceLabel, expiresAt, issuer, expired: Date.parse(expiresAt) <= Date.now() };
  }

  private async call(
    storeId: TenantId,
    resource: string,
    method: "GET" | "PUT" | "POST",
    body?: object,
  ): Promise<ServiceAnswer> {
    const { data } = await this.backend.auth.getSession();
    if (!data.session) {
      throw new Error("Inicie sesion con la cuenta del negocio para cambiar la facturacion");
    }
    const path = `/api/sunat/admin/companies/${encodeURIComponent(storeId)}/${resource}`;
    const response = await this.backend.fetch(resolveAppUrl(path), {
      method,
      headers: { "Content-Type": "application/json" },
      ...(body && { body: JSON.stringify(body) }),
    });
    const answer: unknown = await response.json().catch(() => null);
    return { status: response.status, body: asObject(answer) };
  }
}

function requireStatus({ status, body }: ServiceAnswer, ...wanted: readonly number[]): void {
  if (wanted.includes(status)) return;
  const fallback = `El servicio de facturacion respondio ${status}`;
  throw new Error(serviceErrorMessage(body.error, fallback));
}
