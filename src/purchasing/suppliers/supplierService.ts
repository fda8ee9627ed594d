import type { Table } from "dexie";
import { withOwnChanges } from "#core/changedFieldsRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SupplierId, TenantId } from "#core/db/records/ids";
import type { Supplier } from "#core/db/records/supplier";
import { storeGroupIds } from "#core/db/storeGroup";
import { requireStoreId } from "#core/requireStoreId";
import { generateUuid } from "#core/uuid";
import {
  buildSupplierRecord,
  newSupplier,
  type SupplierInput,
  validateSupplierInput,
} from "./supplierInputRules";
import {
  findMatchingSupplier,
  supplierDisplayName,
  supplierIdFor,
  supplierMatchKey,
  validRuc,
} from "./supplierMatchRules";
import { type ReceiptSupplier, seedSuppliersFromReceipts } from "./supplierSeedRules";

/** Whom a form is about, and the input that it would have given when it was opened. */
interface EditedSupplier {
  readonly id: SupplierId;
  readonly opened: SupplierInput;
}

/** The suppliers of a business, one directory for all its stores: every id given here is that of its main store. */
export class SupplierService {
  private readonly suppliers: Table<Supplier, string>;
  private readonly receipts: Table<ReceiptSupplier, string>;

  constructor(
    private readonly db: LocalDatabase,
    private readonly isReadOnly: () => boolean,
  ) {
    this.suppliers = db.table("suppliers");
    this.receipts = db.table("purchaseReceipts");
  }

  /** Active or not, in the order of their ids. The first time the directory begins with those of the receipts. */
  async list(businessId: TenantId): Promise<Supplier[]> {
    requireStoreId(businessId);
    if (!this.isReadOnly()) await this.seedOnce(businessId);
    return this.loadSuppliers(businessId);
  }

  /** The directory as it stands. For live queries, which may not write. */
  loadSuppliers(businessId: TenantId): Promise<Supplier[]> {
    return this.suppliers.where("tenantId").equals(businessId).toArray();
  }

  /** Stores a new supplier. Of an edited one only what changed since the form was opened is saved. */
  async save(
    businessId: TenantId,
    input: SupplierInput,
    edited?: EditedSupplier | undefined,
  ): Promise<Supplier> {
    requireStoreId(businessId);
    const [problem] = Object.values(validateSupplierInput(input));
    if (problem) throw new Error(problem);

    return this.db.transaction("rw", this.suppliers, async () => {
      const suppliers = await this.loadSuppliers(businessId);
      const found = suppliers.find(({ id }) => id === edited?.id);
      const stored = edited && requireSupplier(found, businessId);
      const merged = stored ? withOwnChanges<SupplierInput>(edited.opened, input, stored) : input;
      const same = findMatchingSupplier(suppliers, merged.legalName ?? "", merged.ruc, stored?.id);
      if (same) throw new Error(`Ya existe el proveedor ${supplierDisplayName(same)}.`);
      if (!stored) return this.add(businessId, input);

      const { id, tenantId, active, createdAt } = stored;
      const origin = { id, tenantId, active, createdAt, updatedAt: now() };
      const supplier = buildSupplierRecord(origin, merged);
      await this.suppliers.put(supplier);
      return supplier;
    });
  }

  async setActive(businessId: TenantId, id: SupplierId, active: boolean): Promise<void> {
    requireStoreId(businessId);
    await this.db.transaction("rw", this.suppliers, async () => {
      const supplier = requireSupplier(await this.suppliers.get(id), businessId);
      await this.suppliers.put({ ...supplier, active, updatedAt: now() });
    });
  }

  /** The supplier that a name and a RUC denote: found, completed with the RUC, or created. */
  async ensure(
    businessId: TenantId,
    { name, ruc }: { readonly name: string; readonly ruc?: string | undefined },
  ): Promise<Supplier> {
    requireStoreId(businessId);
    const digits = validRuc(ruc);
    return this.db.transaction("rw", this.suppliers, async () => {
      const match = findMatchingSupplier(await this.loadSuppliers(businessId), name, digits);
      if (match) {
        if (match.ruc || !digits) return match;
        const completed = { ...match, ruc: digits, updatedAt: now() };
        await this.suppliers.put(completed);
        return completed;
      }
      const input = { legalName: name, ruc: digits };
      if (validateSupplierInput(input).legalName) {
        throw new Error("Escribe el nombre del proveedor.");
      }
      return this.add(businessId, input);
    });
  }

  private async add(businessId: TenantId, input: SupplierInput): Promise<Supplier> {
    const derivedId = supplierIdFor(businessId, supplierMatchKey(input.legalName ?? "", input.ruc));
    // Taken by a supplier who was called so before.
    const isTaken = (await this.suppliers.get(derivedId)) !== undefined;
    const id = isTaken ? `sup-${generateUuid()}` : derivedId;
    const supplier = newSupplier(id, businessId, input, now());
    await this.suppliers.add(supplier);
    return supplier;
  }

  /** Each device does this for itself; all come to the same records. */
  private async seedOnce(businessId: TenantId): Promise<void> {
    const key = `suppliers:seeded:${businessId}`; // already saved on devices
    const { appMeta } = this.db;
    if (await appMeta.get(key)) return;
    const storeIds = await storeGroupIds(this.db, businessId);
    await this.db.transaction("rw", this.suppliers, this.receipts, appMeta, async () => {
      const receipts = await this.receipts.where("tenantId").anyOf(storeIds).toArray();
      const seeded = seedSuppliersFromReceipts(
        businessId,
        receipts,
        await this.loadSuppliers(businessId),
      );
      await this.suppliers.bulkAdd(seeded);
      await appMeta.put({ key, value: String(seeded.length), updatedAt: now() });
    });
  }
}

const now = () => new Date().toISOString();

function requireSupplier(supplier: Supplier | undefined, businessId: TenantId): Supplier {
  if (supplier?.tenantId === businessId) return supplier;
  throw new Error("El proveedor no existe en este negocio.");
}
