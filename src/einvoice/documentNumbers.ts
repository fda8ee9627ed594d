import Dexie from "dexie";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { DocumentType } from "#core/db/records/sale";
import type { DeviceSeriesCache } from "./deviceSeriesCache";
import { type DocumentNumber, deviceSeriesFor, documentSeries } from "./documentSeriesRules";
import type { SunatEnvironments } from "./sunatEnvironments";

/** Numbers the documents of this device's sales. */
export class DocumentNumbers {
  constructor(
    private readonly db: LocalDatabase,
    private readonly deviceSeries: DeviceSeriesCache,
    private readonly environments: SunatEnvironments,
    /** Which register of its store this device is; nothing for the first. */
    private readonly readSeriesSlot: () => number | undefined,
  ) {}

  /**
   * The number after the last one of the series, here or in the cloud. Only inside the transaction that stores the
   * sale is it certain that no other sale gets it too.
   */
  async allocateDocumentNumber(
    tenantId: TenantId,
    documentType: DocumentType,
    isElectronic: boolean,
  ): Promise<DocumentNumber> {
    const { series, cloudLast } = await this.chooseSeries(tenantId, documentType, isElectronic);
    const lastHere = await this.lastCorrelative(tenantId, series);
    return { series, correlative: Math.max(lastHere, cloudLast) + 1 };
  }

  private async chooseSeries(
    tenantId: TenantId,
    documentType: DocumentType,
    isElectronic: boolean,
  ): Promise<{ series: string; cloudLast: number }> {
    if (documentType !== "NOTA_VENTA") {
      const deviceSeries = this.deviceSeries.readDeviceSeries(tenantId);
      if (deviceSeries && deviceSeries.lastBoleta !== null) {
        const environment =
          isElectronic && (await this.environments.resolveSunatEnvironment(tenantId));
        return deviceSeriesFor(deviceSeries, documentType, environment === "SIMULACION");
      }
      if (isElectronic) {
        throw new Error(
          "Esta caja aun no tiene serie SUNAT registrada para esta tienda: conectela a internet un momento y vuelva a cobrar. La nota de venta sigue disponible.",
        );
      }
    }
    const tenants = await this.db.tenants.toArray();
    const series = documentSeries(tenants, tenantId, documentType, this.readSeriesSlot());
    return { series, cloudLast: 0 };
  }

  /** Read from the end of the index: a year of sales costs no more than a day's. */
  private async lastCorrelative(tenantId: TenantId, series: string): Promise<number> {
    const last = await this.db.sales
      .where("[tenantId+series+correlative]")
      .between([tenantId, series, Dexie.minKey], [tenantId, series, Dexie.maxKey])
      .lastKey();
    return Array.isArray(last) ? Number(last[2]) : 0;
  }
}
