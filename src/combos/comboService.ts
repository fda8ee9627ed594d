/*
 * Keeps combos as records of the product table and moves stock between them and their parts.
 * Saving checks parts, owner and codes, then writes the whole record; editing reads the stored
 * combo first and hands the result to the same save. Assembling and taking apart run through one
 * private method that changes parts, pack, move record and sync event in a single transaction, so
 * an error undoes them together. While assembled packs stand, their components, type and cost are
 * protected from a save, because the packs on the shelf were made with them.
 */
import { itemLimitError } from "#catalog/itemLimitRules";
import { hasDayForm } from "#core/calendar";
import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import { multiplyRounded, roundTo } from "#core/db/money/numbers";
import type { IsoTime, ProductId, TenantId, UserId } from "#core/db/records/ids";
import type { Combo, ComboComponent, Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import { addUnits, withStockMoved, withStockReceived } from "#core/db/stockMoveRules";
import { generateUuid } from "#core/uuid";
import { weightedAverageCost } from "#purchasing/reception/averageCostRules";
import { assertNoOrderNeeds } from "#serviceOrders/orders/serviceOrderRecords";
import { assembledPacksMessage, hasAssembledPacks, packCost } from "#stock/comboStockRules";
import { comboSkuOf, hasBarcode, hasComboSku } from "./comboCodeRules";
import type { StoreEvent } from "./storeEventRules";

/** A combo as a form gives it. What is left out is taken away from a stored one. */
export interface ComboInput extends Omit<Combo, "createdBy"> {
  /**
   * Compared with the store of the combo and of its components; an empty one is refused.
   */
  readonly tenantId: TenantId;
  /** Missing for a new one. */
  readonly productId?: ProductId | null;
  readonly name: string;
  /**
   * Trimmed on saving; blank counts as no barcode and is stored as null.
   */
  readonly barcode?: string | null;
  /**
   * Rounded to cents before it is checked and stored: 9.995 becomes 10.
   */
  readonly promoPrice: Soles;
  /**
   * Recorded as the creator of a new combo; on a stored one the first creator stays.
   */
  readonly actorId: UserId;
  /**
   * Left out, the flag of a stored combo stays as it is, unlike days and hours.
   */
  readonly isMenuItem?: boolean;
  /**
   * Left out, the stored picture stays; without one, the first component that has a picture lends
   * its own.
   */
  readonly imageUrl?: string;
}

/**
 * The quantity is a positive whole number in both directions; which way the units go is decided by
 * the method that is called.
 */
interface PackMove {
  readonly tenantId: TenantId;
  readonly comboProductId: ProductId;
  /** How many packages. */
  readonly quantity: number;
  readonly actorId: UserId;
}

/**
 * Also the answer for an id that doesn't exist, so a caller can't tell a missing combo from one of
 * another store.
 */
export const comboNotOwnedMessage =
  "Violacion de seguridad multi-tenant: el combo no pertenece a esta tienda";

/** Products that are several others at one price. */
export class ComboService {
  constructor(private readonly db: LocalDatabase) {}

  async ownedCombo(
    storeId: TenantId,
    productId: ProductId,
  ): Promise<Product & { readonly combo: Combo }> {
    // Without a store nothing is read, and the comparison below fails because undefined isn't the
    // empty id.
    const product = storeId ? await this.db.products.get(productId) : undefined;
    if (product?.tenantId !== storeId) throw new Error(comboNotOwnedMessage);
    const { combo } = product;
    if (!combo) throw new Error("El producto indicado no es un combo");
    // The combo is named again so that the type has it as present and callers need no further
    // check.
    return { ...product, combo };
  }

  /** Stores the whole definition in the place of the one before. */
  async saveCombo(input: ComboInput): Promise<Product> {
    const { tenantId, productId, type, actorId } = input;
    if (!tenantId) throw new Error(comboNotOwnedMessage);
    const { products } = this.db;
    // Checks and write share one transaction; otherwise two saves at the same time could both find
    // a code free and both take it.
    return this.db.transaction("rw", products, async () => {
      const parts = await this.requireParts(input);
      const stored = productId ? await this.ownedCombo(tenantId, productId) : undefined;
      const sku = comboSkuOf(input.sku);
      const barcode = input.barcode?.trim() || null;
      // The combo's own id is left out of the search, or saving it again would collide with its
      // own code.
      await this.requireFreeCodes(tenantId, stored?.id, sku, barcode);

      // Copied field by field, so whatever else the caller's objects carry doesn't reach the
      // database.
      const components = input.components.map(({ productId, quantity }) => ({
        productId,
        quantity,
      }));
      const isSameContent =
        stored?.combo.type === type && isSameList(stored.combo.components, components);
      // Taking apart goes by the stored definition. If a pack of 1 bread and 2 milk became bread
      // alone while packs stand, opening one would return no milk.
      if (stored && !isSameContent && hasAssembledPacks(stored)) {
        throw new Error(
          "Desarma los paquetes armados antes de cambiar los productos o el tipo del combo",
        );
      }

      const price = roundTo(input.promoPrice, 2);
      const tooHigh = itemLimitError({ price }, stored);
      if (tooHigh) throw new Error(tooHigh);

      const imageUrl =
        input.imageUrl ??
        stored?.imageUrl ??
        parts.find((part) => part.product.imageUrl)?.product.imageUrl;
      // Standing packs keep the average of what went into them; without packs the cost follows
      // what the parts cost today.
      const costPrice =
        stored && hasAssembledPacks(stored)
          ? stored.costPrice
          : packCost(components, new Map(parts.map(({ product }) => [product.id, product])));
      const now = new Date().toISOString();
      // Empty days and missing hours leave no key at all, so the stored combo doesn't carry empty
      // restrictions.
      const combo: Combo = {
        type,
        components,
        sku,
        validFrom: input.validFrom,
        validTo: input.validTo,
        ...(input.days?.length && { days: [...input.days] }),
        ...(input.hours && { hours: { ...input.hours } }),
        isActive: input.isActive,
        createdBy: stored?.combo.createdBy ?? actorId,
      };
      // Order matters: the stored record overrides the default currency and brings along fields
      // not named here, then the definition overrides the stored record. The opening cost is set
      // just once, for a new combo. Changed content starts again at stock 0.
      const product: Product = {
        currency: "PEN",
        ...(stored ?? { openingCost: costPrice }),
        id: stored?.id ?? generateUuid(),
        tenantId,
        name: input.name.trim(),
        category: stored?.category ?? "Combos",
        price,
        costPrice,
        currentStock: stored && isSameContent ? stored.currentStock : 0,
        barcode,
        ...(imageUrl && { imageUrl }),
        isProducedInHouse: false,
        unit: "UND",
        combo,
        ...(input.isMenuItem !== undefined && { isMenuItem: input.isMenuItem }),
        createdAt: stored?.createdAt ?? now,
        updatedAt: now,
      };
      await products.put(product);
      return product;
    });
  }

  /** Changes a combo as it stands at this moment: what the answer takes over of it stays as others left it. */
  editCombo(
    storeId: TenantId,
    productId: ProductId,
    change: (stored: Product & { readonly combo: Combo }) => ComboInput,
  ): Promise<Product> {
    // Reading and saving share this transaction, which the one inside saveCombo joins, so no other
    // write gets in between. The callback has to answer synchronously, since waiting for something
    // else would let the transaction end.
    return this.db.transaction("rw", this.db.products, async () =>
      this.saveCombo(change(await this.ownedCombo(storeId, productId))),
    );
  }

  /**
   * Goes past saveCombo, so pausing works while packs stand and leaves price, cost and stock
   * alone.
   */
  async setComboActive(storeId: TenantId, productId: ProductId, isActive: boolean): Promise<void> {
    const { products } = this.db;
    await this.db.transaction("rw", products, async () => {
      const product = await this.ownedCombo(storeId, productId);
      const combo = { ...product.combo, isActive };
      await products.put({ ...product, combo, updatedAt: new Date().toISOString() });
    });
  }

  /** Sales that were made keep their lines. */
  async deleteCombo(storeId: TenantId, productId: ProductId): Promise<void> {
    // The service order tables belong to the transaction because the check below depends on them;
    // an order added meanwhile can't slip in between check and deletion.
    const { products, serviceOrders, serviceOrderLines } = this.db;
    await this.db.transaction("rw", products, serviceOrders, serviceOrderLines, async () => {
      const combo = await this.ownedCombo(storeId, productId);
      await assertNoOrderNeeds(this.db, combo);
      // Without its definition nobody could turn the standing packs back into their parts.
      if (hasAssembledPacks(combo)) throw new Error(assembledPacksMessage);
      await products.delete(productId);
    });
  }

  /** Makes packages out of what is on the shelf, or changes nothing. */
  assembleCombo(move: PackMove): Promise<void> {
    return this.movePacks(move, "COMBO_ASSEMBLE");
  }

  /** Puts what is in the packages back on the shelf, or changes nothing. */
  disassembleCombo(move: PackMove): Promise<void> {
    return this.movePacks(move, "COMBO_DISASSEMBLE");
  }

  /**
   * Parts and pack move in opposite directions: five packs of 1 bread and 2 milk mean bread -5,
   * milk -10 and pack +5, and the reverse when taken apart.
   */
  private async movePacks(
    { tenantId, comboProductId, quantity, actorId }: PackMove,
    type: "COMBO_ASSEMBLE" | "COMBO_DISASSEMBLE",
  ): Promise<void> {
    if (!Number.isInteger(quantity) || quantity <= 0) {
      throw new Error("La cantidad debe ser un entero mayor a 0");
    }
    const { products, syncQueue, packMoves } = this.db;
    const isAssembly = type === "COMBO_ASSEMBLE";
    await this.db.transaction("rw", products, syncQueue, packMoves, async () => {
      const pack = await products.get(comboProductId);
      if (!tenantId || pack?.tenantId !== tenantId || !pack.combo) {
        throw new Error(comboNotOwnedMessage);
      }
      if (pack.combo.type !== "ARMADO") {
        throw new Error("Solo los combos armados se arman o desarman");
      }
      // Taking apart is limited by the packs that stand there; assembling is limited by the parts,
      // which the loop checks one by one.
      if (!isAssembly && pack.currentStock < quantity) {
        throw new Error(`Solo hay ${pack.currentStock} paquetes armados`);
      }
      const now = new Date().toISOString();
      // Signed units per product, the pack included, as the move record keeps them.
      const movedUnits: Record<ProductId, number> = {};
      const parts = new Map<ProductId, Product>();
      // Units that come in and units that go out take different rules, because an arrival also
      // marks the product as restocked.
      const move = async (product: Product, units: number) => {
        const withUnits = units > 0 ? withStockReceived : withStockMoved;
        await products.put(withUnits(product, units, now));
        movedUnits[product.id] = addUnits(movedUnits[product.id], units);
      };
      for (const component of pack.combo.components) {
        // Read anew for each component: if a product is listed twice, the second entry sees the
        // stock that the first has left. With 3 on the shelf and two entries of 2, the second
        // finds 1 and the move fails.
        const product = await products.get(component.productId);
        if (product?.tenantId !== tenantId) {
          throw new Error("Violacion de seguridad multi-tenant: componente fuera de la tienda");
        }
        // Noted before dishes are skipped, so the cost below is worked out with them among the
        // parts too.
        parts.set(product.id, product);
        if (product.isMenuItem) continue; // dishes have no stock
        // Rounded to four decimals, as plain multiplication gives 0.1 x 3 = 0.30000000000000004,
        // which would exceed a stock of 0.3.
        const units = multiplyRounded(component.quantity, quantity, 4);
        if (isAssembly && product.currentStock < units) {
          throw new Error(
            `Stock insuficiente de "${product.name}". Disponible: ${product.currentStock}, necesario: ${units}`,
          );
        }
        await move(product, isAssembly ? -units : units);
      }
      // Zero when taking apart, so the pack's cost stays as it was and the move records none.
      const unitCost = isAssembly ? packCost(pack.combo.components, parts) : 0;
      // The average has to be taken with the stock before the new packs are added; the other way
      // round they would count twice. The pack read at the start is still current, since a combo
      // can't be its own component.
      await move(
        unitCost > 0 ? withPacksMade(pack, quantity, unitCost) : pack,
        isAssembly ? quantity : -quantity,
      );
      await packMoves.add({
        id: generateUuid(),
        tenantId,
        productId: pack.id,
        productName: pack.name,
        quantity: isAssembly ? quantity : -quantity,
        movedUnits,
        ...(unitCost > 0 && { unitCost }),
        createdBy: actorId,
        createdAt: now,
      });
      // Queued in the same transaction, so there is no event without its move. The quantity is
      // positive here; the type gives the direction.
      await addSyncEvent(this.db, {
        tenantId,
        eventType: "ADJUST_STOCK",
        payload: { type, comboProductId, quantity, actorId },
        createdAt: now,
      });
    });
  }

  /** Stores the whole list in the place of the one before. What has no name or no day is left out. */
  async saveComboEvents(storeId: TenantId, events: readonly StoreEvent[]): Promise<void> {
    const comboEvents = events
      .filter(({ name, date }) => name.trim() !== "" && hasDayForm(date))
      .map((event) => ({ ...event, name: event.name.trim() }));
    const updatedAt = new Date().toISOString();
    // The update answers with the number of changed records, which is 0 for an unknown store.
    const updated = await this.db.tenants.update(storeId, { comboEvents, updatedAt });
    if (!updated) throw new Error(comboNotOwnedMessage);
  }

  /** What was sold and thrown away since a moment. */
  async loadHistory(
    storeId: TenantId,
    since: IsoTime,
  ): Promise<{ readonly sales: Sale[]; readonly waste: StockAdjustment[] }> {
    if (!storeId) throw new Error(comboNotOwnedMessage);
    const { db } = this;
    const sold = await db.sales
      .where("[tenantId+createdAt]")
      .between([storeId, since], [storeId, "\uffff"])
      .and(({ status }) => status !== "CANCELLED")
      .toArray();
    // Sales stored without items get their lines from the separate table, read once for all of
    // them.
    const bare = sold.filter(({ items }) => !items?.length).map(({ id }) => id);
    const lines = await db.saleItems.where("saleId").anyOf(bare).toArray();
    const sales = sold.map((sale) =>
      sale.items?.length
        ? sale
        : { ...sale, items: lines.filter(({ saleId }) => saleId === sale.id) },
    );
    // This index knows only the time, so other stores and raw materials are filtered out
    // afterwards.
    const waste = await db.stockAdjustments
      .where("createdAt")
      .aboveOrEqual(since)
      .and(({ tenantId, itemType }) => tenantId === storeId && itemType === "PRODUCT")
      .toArray();
    return { sales, waste };
  }

  /** The products that the combo is made of, in its order. */
  private async requireParts({ tenantId, components }: ComboInput) {
    // The answer follows the order of the ids and has undefined for a missing one, so each index
    // fits its component and a missing product fails the store check.
    const found = await this.db.products.bulkGet(components.map(({ productId }) => productId));
    return components.map(({ quantity }, index) => {
      const product = found[index];
      if (product?.tenantId !== tenantId) throw new Error(comboNotOwnedMessage);
      // movePacks relies on this: it handles one level of parts and no packs within packs.
      if (product.combo) throw new Error("Un combo no puede contener otro combo");
      return { product, quantity };
    });
  }

  /**
   * Compares with products of the whole store, not just combos, as a scanned barcode must lead to
   * one of them. A new combo has no id, so nothing is left out.
   */
  private async requireFreeCodes(
    storeId: TenantId,
    comboId: ProductId | undefined,
    sku: string,
    barcode: string | null,
  ): Promise<void> {
    const owner = await this.db.products
      .where({ tenantId: storeId })
      .filter(
        (other) => other.id !== comboId && (hasComboSku(other, sku) || hasBarcode(other, barcode)),
      )
      .first();
    if (owner) throw new Error(`El SKU o codigo de barras ya lo usa "${owner.name}"`);
  }
}

/** Packs cost what was in them when they were made. */
const withPacksMade = (pack: Product, quantity: number, unitCost: Soles): Product => ({
  ...pack,
  costPrice: weightedAverageCost(pack.currentStock, pack.costPrice, quantity, unitCost),
});

/**
 * The order counts: the same components in another sequence are a changed content, which is
 * refused while packs stand.
 */
const isSameList = (a: readonly ComboComponent[], b: readonly ComboComponent[]): boolean =>
  a.length === b.length &&
  a.every(
    ({ productId, quantity }, index) =>
      productId === b[index]?.productId && quantity === b[index].quantity,
  );
