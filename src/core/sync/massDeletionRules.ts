import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { TenantId } from "#core/db/records/ids";

export interface AskedDeletion {
  readonly storeId: TenantId;
  readonly entity: string;
  readonly recordId: string;
  /** What became of the request that names this deletion; undefined where none does. */
  readonly answer: ApprovalRequest["status"] | undefined;
}

export const tooMany = 25;
const tooLargeShare = 0.3;

/** What becomes of deletions that wait to be sent: those named nowhere here are sent. */
export interface Weighed<Deletion> {
  readonly waiting: readonly Deletion[];
  /** An administrator must be asked about these first. */
  readonly toAsk: readonly Deletion[];
  /** He said no: these records come back. */
  readonly refused: readonly Deletion[];
}

/**
 * A device whose data was damaged must not take the business's records along: where it deletes very many at once, an
 * administrator is asked. `synced` says how many records the backend is known to hold.
 */
export function weighDeletions<Deletion extends AskedDeletion>(
  deletions: readonly Deletion[],
  synced: number,
): Weighed<Deletion> {
  const withAnswer = (status: ApprovalRequest["status"]) =>
    deletions.filter(({ answer }) => answer === status);
  const unasked = deletions.filter(({ answer }) => answer === undefined || answer === "FAILED");
  const pending = withAnswer("PENDING");

  // Whoever says no doesn't trust what is deleted here: what came after the question goes back with it.
  const refusedStores = withAnswer("REJECTED").map(({ storeId }) => storeId);
  const later = unasked.filter(({ storeId }) => refusedStores.includes(storeId));
  const refused = [...withAnswer("REJECTED"), ...later];

  const others = unasked.filter((deletion) => !later.includes(deletion));
  if (pending.length > 0) {
    // Until he answers, what else is deleted waits, too. But who was dismissed is out at once.
    const behind = others.filter(({ entity }) => entity !== "users");
    return { waiting: [...pending, ...behind], toAsk: [], refused };
  }
  const isTooMuch = others.length >= tooMany && others.length > tooLargeShare * synced;
  return { waiting: [], toAsk: isTooMuch ? others : [], refused };
}

const names: Readonly<Record<string, readonly [one: string, many: string]>> = {
  products: ["producto", "productos"],
  rawMaterials: ["materia prima", "materias primas"],
  recipes: ["receta", "recetas"],
  recipeIngredients: ["ingrediente de receta", "ingredientes de recetas"],
  customers: ["cliente", "clientes"],
  suppliers: ["proveedor", "proveedores"],
  users: ["persona del equipo", "personas del equipo"],
};

/** "Eliminar 30 productos, 1 cliente y 2 registros más" */
export function massDeletionSummary(
  idsByKind: Readonly<Record<string, readonly string[]>>,
): string {
  const counted = Object.entries(names).flatMap(([entity, [one, many]]) => {
    const count = idsByKind[entity]?.length ?? 0;
    return count === 0 ? [] : `${count} ${count === 1 ? one : many}`;
  });
  const others = Object.entries(idsByKind).filter(([entity]) => !(entity in names));
  const count = others.reduce((sum, [, ids]) => sum + ids.length, 0);
  if (count > 0) {
    const more = counted.length > 0 ? " más" : "";
    counted.push(`${count} ${count === 1 ? "registro" : "registros"}${more}`);
  }
  return `Eliminar ${new Intl.ListFormat("es").format(counted)}`;
}

/** What people are told of deletions that wait; null when there are none. */
export function waitingDeletionsText(count: number): string | null {
  if (count === 0) return null;
  return count === 1
    ? "1 registro eliminado espera a que un administrador lo confirme."
    : `${count} registros eliminados esperan a que un administrador los confirme.`;
}
