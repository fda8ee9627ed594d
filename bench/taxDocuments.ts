import { DeviceSigner } from "#einvoice/deviceSigner";
import { drainSunatOutbox } from "#einvoice/sending/drainSunatOutbox";
import { backupSunatOutbox } from "#einvoice/sending/outboxBackup";
import { enqueueSaleDocument } from "#einvoice/sending/sunatOutbox";
import { SigningKeyStore } from "#einvoice/signingKeyStore";
import { testSale, testStoreId } from "../testing/records";
import { openTestDatabase } from "../testing/testDatabase";
import type { Bench } from "./page";
import { timeOf } from "./timing";

export const benches: readonly Bench[] = [
  { name: "A minute without new documents, after 1,000 and after 50,000", run: compareQueues },
  { name: "Signing a boleta at the till", run: measureSigning },
];

/** Every till looks once a minute. */
async function compareQueues(): Promise<string> {
  const figures: string[] = [];
  for (const finished of [1_000, 50_000]) {
    const db = openTestDatabase();
    await db.sunatOutbox.bulkAdd(
      Array.from({ length: finished }, (_, index) => ({
        id: `sale-${index}`,
        idempotencyKey: `sale-${index}`,
        tenantId: testStoreId,
        saleId: String(index),
        series: "B4K7",
        correlative: index + 1,
        status: "DONE" as const,
        attempts: 1,
        nextAttemptAt: "2026-07-01T14:00:00.000Z",
        createdAt: "2026-07-01T14:00:00.000Z",
        signedXml: "<Invoice/>".repeat(800),
        backupKey: "DONE|firmado|",
      })),
    );
    figures.push(
      await timeOf(async () => {
        await drainSunatOutbox(db, { emit: () => Promise.reject(new Error("nothing is due")) });
        await backupSunatOutbox(db, { rpc: () => Promise.reject(new Error("nothing changed")) });
      }, 20),
    );
    await db.delete();
  }
  return figures.join(" and ");
}

async function measureSigning(): Promise<string> {
  const db = openTestDatabase();
  const { privateKey } = await crypto.subtle.generateKey(
    {
      name: "RSASSA-PKCS1-v1_5",
      hash: "SHA-1",
      modulusLength: 2048,
      publicExponent: new Uint8Array([1, 0, 1]),
    },
    false,
    ["sign", "verify"],
  );
  await db.deviceSigningKeys.add({
    tenantId: testStoreId,
    privateKey,
    certificateDerBase64: "Q0VSVA==",
    certificateSha256: "",
    deviceLabel: "Caja 1",
    importedAt: "",
    expiresAt: "2999-01-01T00:00:00.000Z",
    issuer: {
      ruc: "20100070970",
      legal_name: "X",
      trade_name: null,
      address_line: "X",
      ubigeo: "150101",
      department: "X",
      province: "X",
      district: "X",
      establishment_code: "0000",
      igv_rate: "18",
    },
  });
  const signer = new DeviceSigner(db, new SigningKeyStore(db));
  const sales = Array.from({ length: 50 }, (_, index) =>
    testSale({
      id: `sale-${index}`,
      series: "B4K7",
      correlative: index + 1,
      isSimulation: false,
      sunatStatus: "PENDIENTE_ENVIO",
    }),
  );
  await db.sales.bulkAdd(sales);
  for (const sale of sales) await enqueueSaleDocument(db, sale);
  const next = sales.values();
  const time = await timeOf(async () => {
    const sale = next.next().value;
    if (!sale || !(await signer.signSaleOnDevice(sale.id))) throw new Error("It wasn't signed.");
  }, sales.length);
  await db.delete();
  return time;
}
