/*
 * Pins down the order of roles: who may give which role, who manages whom and in which store, and
 * which modules somebody may grant.
 */
import { expect, test } from "vitest";
import type { UserRole } from "#core/db/records/user";
import {
  assignableRoles,
  canManageStore,
  canManageUser,
  grantableModules,
  isManagerRole,
  roleRank,
} from "./roleRules";

// The two flags are bakery and salon. BAKER appears in rows with a bakery and WAITER in the one
// row with a salon whose role may give roles at all; a cashier gives none even with both.
test.each<[UserRole, boolean, boolean, string]>([
  ["SUPERVISOR", true, true, "CASHIER BAKER WAITER"],
  ["AREA_MANAGER", false, false, "CASHIER SUPERVISOR"],
  ["ADMIN", false, false, "CASHIER SUPERVISOR AREA_MANAGER ADMIN"],
  ["SUPERADMIN", true, false, "CASHIER BAKER SUPERVISOR AREA_MANAGER ADMIN"],
  ["CASHIER", true, true, ""],
])("a %s (bakery: %s, salon: %s) may give %s", (role, isBakery, hasSalon, expected) => {
  expect(assignableRoles(role, isBakery, hasSalon).join(" ")).toBe(expected);
});

test("who manages whom, and where", () => {
  // The extra store s2 is there on purpose: a supervisor is refused in it, since the list counts
  // for an area manager.
  const chief = {
    id: "chief",
    email: "ana@x.pe",
    role: "SUPERVISOR",
    tenantId: "s1",
    storeIds: ["s2"],
  } as const;
  const zone = { ...chief, id: "zone", role: "AREA_MANAGER" } as const;
  const cashier = { id: "cashier", role: "CASHIER", email: "rosa@x.pe" } as const;

  expect(["s1", "s2", "s3"].map((store) => canManageStore(chief, store))).toEqual([
    true,
    false,
    false,
  ]);
  expect(["s1", "s2", "s3"].map((store) => canManageStore(zone, store))).toEqual([
    true,
    true,
    false,
  ]);
  expect(canManageUser(chief, cashier, "s1")).toBe(true);
  expect(canManageUser(chief, cashier, "s2")).toBe(false);
  expect(canManageUser(chief, { ...chief, id: "other", email: "luis@x.pe" }, "s1")).toBe(false);
  // Another id, but the same address apart from a capital letter, so it counts as the chief
  // himself. The other supervisor above is refused.
  expect(canManageUser(chief, { ...chief, id: "copy", email: "Ana@x.pe" }, "s1")).toBe(true);
  expect(canManageUser({ ...chief, role: "ADMIN" }, { ...chief, role: "ADMIN" }, "s9")).toBe(true);
});

test("a role nobody knows ranks last, and only managers grant what they hold", () => {
  // "toString" exists on every plain object, so a careless lookup would find a function instead of
  // ranking it 0.
  expect([roleRank("toString"), roleRank("BOSS"), roleRank("WAITER")]).toEqual([0, 0, 1]);
  expect([isManagerRole("SUPERVISOR"), isManagerRole("BAKER")]).toEqual([true, false]);
  // Null means no limit and differs from an empty list: an administrator with no modules noted may
  // grant everything, a supervisor without any grants nothing.
  expect(grantableModules({ role: "ADMIN", allowedModules: [] })).toBeNull();
  expect(grantableModules({ role: "SUPERVISOR", allowedModules: ["POS"] })).toEqual(["POS"]);
  expect(grantableModules({ role: "SUPERVISOR" })).toEqual([]);
});
