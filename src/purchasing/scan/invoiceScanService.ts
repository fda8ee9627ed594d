import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId, UserId } from "#core/db/records/ids";
import type {
  InvoiceScanDraft,
  ReviewEdits,
  SupplierProductAlias,
} from "#core/db/records/invoiceScan";
import { type ConfirmedLine, planAliasChanges } from "./matching/supplierAliasRules";
import { isScanDraftExpired } from "./scanDraftRules";

interface LearnedNames {
  readonly tenantId: TenantId;
  readonly supplierRuc: string;
  readonly userId: UserId;
  readonly lines: readonly ConfirmedLine[];
  /** Names of what the store doesn't have any more. */
  readonly staleAliasIds: readonly string[];
}

/** Invoices that were read and aren't in stock yet, and what suppliers call the store's products. */
export class InvoiceScanService {
  constructor(private readonly db: LocalDatabase) {}

  /** Deletes drafts that nobody went on with, whoever's they are, and those whose goods are in. */
  async clearFinishedDrafts(): Promise<void> {
    const { invoiceScanDrafts, purchaseReceipts } = this.db;
    await this.db.transaction("rw", [invoiceScanDrafts, purchaseReceipts], async () => {
      const now = new Date().toISOString();
      const drafts = await invoiceScanDrafts.toArray();
      const receipts = await purchaseReceipts.bulkGet(drafts.map(({ id }) => id));
      const finished = drafts.filter(
        (draft, index) => receipts[index] || isScanDraftExpired(draft, now),
      );
      await invoiceScanDrafts.bulkDelete(finished.map(({ id }) => id));
    });
  }

  /** What somebody can go on with: the last invoice that was read for the store. */
  async findDraft(tenantId: TenantId, userId: UserId): Promise<InvoiceScanDraft | null> {
    const now = new Date().toISOString();
    const drafts = await this.db.invoiceScanDrafts.where({ tenantId, userId }).sortBy("updatedAt");
    const receipts = await this.db.purchaseReceipts.bulkGet(drafts.map(({ id }) => id));
    const open = drafts.filter(
      (draft, index) => !receipts[index] && !isScanDraftExpired(draft, now),
    );
    return open.at(-1) ?? null;
  }

  async putDraft(draft: InvoiceScanDraft): Promise<void> {
    await this.db.invoiceScanDrafts.put(draft);
  }

  /** A draft that is gone stays gone. */
  async saveDraftEdits(draftId: string, edits: ReviewEdits): Promise<void> {
    await this.db.invoiceScanDrafts.update(draftId, { edits });
  }

  async deleteDraft(draftId: string): Promise<void> {
    await this.db.invoiceScanDrafts.delete(draftId);
  }

  async getAliases(tenantId: TenantId): Promise<SupplierProductAlias[]> {
    return this.db.supplierProductAliases.where({ tenantId }).toArray();
  }

  /** The next invoice of this supplier finds its products by these names. */
  async learnAliases(learned: LearnedNames): Promise<void> {
    const { supplierProductAliases } = this.db;
    await this.db.transaction("rw", supplierProductAliases, async () => {
      const existing = await this.getAliases(learned.tenantId);
      const now = new Date().toISOString();
      const { records, evictedIds } = planAliasChanges({ ...learned, now }, existing);
      const rewritten = new Set(records.map(({ id }) => id));
      await supplierProductAliases.bulkPut([...records]);
      await supplierProductAliases.bulkDelete([
        ...evictedIds,
        ...learned.staleAliasIds.filter((id) => !rewritten.has(id)),
      ]);
    });
  }

  async forgetAlias(aliasId: string): Promise<void> {
    await this.db.supplierProductAliases.delete(aliasId);
  }
}
