import type { LocalDatabase } from "#core/db/localDatabase";
import type { SaleId } from "#core/db/records/ids";
import { saleOutboxId } from "./sunatOutbox";

/** What a receipt prints of a document that was signed here. */
export interface DeviceSignature {
  readonly digestValue: string;
  readonly qrText: string;
}

/** Signs new documents on the device itself, so that the receipt shows their code at once. */
export class DeviceSigner {
  constructor(private readonly db: LocalDatabase) {}

  /**
   * Null when the service has to sign; it never fails, the sale is stored already. For now every device answers
   * like one without a key.
   */
  async signSaleOnDevice(saleId: SaleId): Promise<DeviceSignature | null> {
    await this.releaseSigningClaim(saleId).catch((cause: unknown) =>
      console.error("Firma en la caja:", cause),
    );
    return null;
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
