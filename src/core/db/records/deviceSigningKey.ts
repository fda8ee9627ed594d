import type { SigningKeyIssuer } from "./electronicDocument";
import type { IsoTime, TenantId } from "./ids";

/** The key with which this device signs a store's documents. It can't be read out again. */
export interface DeviceSigningKey {
  readonly tenantId: TenantId;
  readonly privateKey: CryptoKey;
  readonly certificateDerBase64: string;
  readonly certificateSha256: string;
  readonly expiresAt: IsoTime;
  readonly issuer: SigningKeyIssuer;
  readonly deviceLabel: string;
  readonly importedAt: IsoTime;
}
