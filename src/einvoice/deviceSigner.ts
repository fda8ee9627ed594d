import { itemsOfSale } from "#core/db/itemsOfSale";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SaleId } from "#core/db/records/ids";
import { requireWebCrypto } from "#core/webCrypto";
import { buildInvoicePayload, type InvoicePayload, saleOutboxId } from "./payloadRules";
import type { SigningKeyStore } from "./signingKeyStore";
import { buildDeviceInvoice } from "./ubl/deviceInvoiceRules";
import { DeviceSigningUnsupported } from "./ubl/ublNumberRules";
import { createRsaSha1Signer, type SignedDocument, signInvoiceTree } from "./ubl/xmlSignature";

/** What a receipt prints of a document that was signed here. */
export interface DeviceSignature {
  readonly digestValue: string;
  readonly qrText: string;
}

/** Signs new documents on the device itself, so that the receipt shows their code at once. */
export class DeviceSigner {
  constructor(
    private readonly db: LocalDatabase,
    private readonly keys: Pick<SigningKeyStore, "getValidSigningKey">,
  ) {}

  /** Null when the service has to sign; it never fails, the sale is stored already. */
  async signSaleOnDevice(saleId: SaleId): Promise<DeviceSignature | null> {
    try {
      return await this.sign(saleId);
    } catch (cause) {
      if (!(cause instanceof DeviceSigningUnsupported)) console.error("Firma en la caja:", cause);
      return null;
    } finally {
      await this.releaseSigningClaim(saleId).catch((cause: unknown) =>
        console.error("Firma en la caja:", cause),
      );
    }
  }

  private async sign(saleId: SaleId): Promise<DeviceSignature | null> {
    const entry = await this.db.sunatOutbox.get(saleOutboxId(saleId));
    if (entry?.status !== "SIGNING" || entry.signedXml) return null;
    const key = await this.keys.getValidSigningKey(entry.tenantId);
    const sale = key && (await this.db.sales.get(saleId));
    if (!key || !sale) return null;

    const payload = buildInvoicePayload(sale, await itemsOfSale(this.db, sale));
    const { certificateDerBase64, privateKey } = key;
    // The key is older than today's tax rate may be.
    const issuer = { ...key.issuer, igv_rate: payload.igv_rate };
    const signed = await signInvoiceTree(
      buildDeviceInvoice(payload, issuer),
      payload,
      issuer,
      certificateDerBase64,
      createRsaSha1Signer(requireWebCrypto(), privateKey),
    );
    return this.store(saleId, payload, signed);
  }

  /** Null when sending has taken the document meanwhile: then the service signs it. */
  private store(
    saleId: SaleId,
    payload: InvoicePayload,
    { xml, digestValue, qrText }: SignedDocument,
  ): Promise<DeviceSignature | null> {
    const { sales, sunatOutbox } = this.db;
    return this.db.transaction("rw", sunatOutbox, sales, async () => {
      const entry = await sunatOutbox.get(saleOutboxId(saleId));
      if (entry?.status !== "SIGNING" || entry.signedXml) return null;
      await sunatOutbox.put({
        ...entry,
        signedXml: xml,
        signedPayload: JSON.stringify(payload),
        status: "PENDING",
        nextAttemptAt: new Date().toISOString(),
      });
      await sales.update(saleId, { sunatHash: digestValue, sunatQrData: qrText });
      return { digestValue, qrText };
    });
  }

  /** From then on the document may be sent. */
  private async releaseSigningClaim(saleId: SaleId): Promise<void> {
    await this.db.sunatOutbox
      .where("id")
      .equals(saleOutboxId(saleId))
      .filter((entry) => entry.status === "SIGNING")
      .modify({ status: "PENDING", nextAttemptAt: new Date().toISOString() });
  }
}
