import { canManageStore, roleLabels } from "#admin/staff/roleRules";
import { centsToSoles, parseAmountCents, type Soles } from "#core/db/money/cents";
import type { TenantId, UserId } from "#core/db/records/ids";
import type { SalesGoal } from "#core/db/records/salesGoal";
import type { User } from "#core/db/records/user";
import { permissionErrorTexts } from "#core/sync/permissionErrorRules";
import type { GoalMonth } from "./goalMonthRules";

/** What somebody decides about a month. */
export interface GoalEntry {
  readonly targetAmount: Soles;
  readonly supervisorId: UserId;
}

/** Two devices without a connection may both have set it: the last word counts. */
export const goalOfMonth = (
  goals: readonly SalesGoal[],
  { year, month }: GoalMonth,
): SalesGoal | undefined =>
  latest(
    goals.filter((goal) => goal.year === year && goal.month === month),
    ({ updatedAt }) => updatedAt,
  );

/** Whoever was named when a goal was last added answers for the store. */
export const newestGoal = (goals: readonly SalesGoal[]): SalesGoal | undefined =>
  latest(goals, ({ createdAt }) => createdAt);

/** The first one of several that are equally late. */
const latest = (
  goals: readonly SalesGoal[],
  timeOf: (goal: SalesGoal) => string,
): SalesGoal | undefined =>
  goals.reduce<SalesGoal | undefined>(
    (last, goal) => (last && timeOf(last) >= timeOf(goal) ? last : goal),
    undefined,
  );

/** Why this person may not set the goal of a store, while working for another or the same one. */
export const goalRefusal = (
  user: User,
  currentStoreId: TenantId,
  storeId: TenantId,
): string | null =>
  storeId === currentStoreId || canManageStore(user, storeId)
    ? null
    : permissionErrorTexts.GOAL_STORE;

export function goalEntryProblem({ targetAmount, supervisorId }: GoalEntry): string | null {
  if (!(targetAmount >= 1)) return "Ingresa un monto de meta valido mayor a 0";
  if (!supervisorId) return "Selecciona un supervisor o encargado responsable";
  return null;
}

/** The amount as typed, 0 for what is none. In "30,000" the comma parts thousands, in "30000,5" the centimos. */
export function parseTarget(typed: string): Soles {
  const amount = typed.trim().replace(/,(?=\d{3}(\D|$))/g, "");
  try {
    return centsToSoles(parseAmountCents(amount.replace(",", ".")));
  } catch {
    return 0;
  }
}

/** Who may answer for a goal: everybody in the business but the platform's owner. */
export const supervisorCandidates = (users: readonly User[]): User[] =>
  users.filter(({ role }) => role !== "SUPERADMIN");

/** The goal's own supervisor while he is there, else the first one who leads a store. */
export const suggestedSupervisor = (
  candidates: readonly User[],
  goal: SalesGoal | null,
): UserId | undefined =>
  (
    candidates.find(({ id }) => id === goal?.supervisorId) ??
    candidates.find(({ role }) => role === "ADMIN" || role === "SUPERVISOR") ??
    candidates[0]
  )?.id;

export const candidateLabel = ({ name, role }: User): string =>
  `${name} (${role === "SUPERVISOR" ? "Supervisor" : roleLabels[role]})`;
