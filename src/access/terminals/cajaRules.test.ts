import { expect, test } from "vitest";
import { testShift, testTenant } from "../../../testing/records";
import {
  cajaStatusLabel,
  formatCajaTime,
  groupCajasByStore,
  openShiftByTerminal,
  parseCajaOverview,
  seriesLabel,
  type Terminal,
} from "./cajaRules";

const terminal = (fields: Partial<Terminal> = {}): Terminal => ({
  id: "till-1",
  tenantId: "tenant-1",
  deviceName: "Caja 1",
  status: "APPROVED",
  registeredAt: "2026-07-01T13:00:00.000Z",
  ...fields,
});

const series = { terminalId: "till-1", tenantId: "tenant-1", code: "001" };

test("an overview is read as far as it makes sense", () => {
  const answer = { used: "3", waiters: -1, series: [series, { ...series, code: "01" }, null] };
  expect(parseCajaOverview(answer)).toEqual({ used: 3, waiters: 0, series: [series] });
  expect(parseCajaOverview([answer])).toEqual({ used: 0, waiters: 0, series: [] });
  expect(parseCajaOverview({ used: 2.9, waiters: "x", series: {} })).toMatchObject({ used: 2 });
});

test("a register's series carry its code in its own store", () => {
  const overview = { used: 1, waiters: 0, series: [series] };
  expect(seriesLabel(null, terminal())).toBeNull();
  expect(seriesLabel(overview, terminal())).toBe("B001 y F001");
  expect(seriesLabel(overview, terminal({ tenantId: "branch" }))).toBe("Serie pendiente");
  const waiters = terminal({ deviceClass: "WAITER" });
  expect(seriesLabel(overview, waiters)).toBe("Sin serie: equipo de mesero");
});

const now = new Date(2026, 6, 3, 15, 0).getTime();
const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();
const shift = { cashierName: "Rosa", openedAt: ago(60) };

test.each<[string, Partial<Terminal>, typeof shift | undefined, string]>([
  ["let in, but hasn't heard of it", { isUnfetched: true }, undefined, "Aprobada, sin recoger"],
  ["paused", { status: "SUSPENDED" }, shift, "Pausada"],
  ["revoked", { status: "REVOKED" }, shift, "Revocada"],
  ["open but silent", { lastSeenAt: ago(60) }, shift, "Turno abierto por Rosa desde 14:00"],
  ["silent for 15 minutes", { lastSeenAt: ago(15) }, undefined, "Sin conexión desde 14:45"],
  [
    "silent since yesterday",
    { lastSeenAt: ago(1440) },
    undefined,
    "Sin conexión desde 02/07 15:00",
  ],
  ["silent for 14 minutes", { lastSeenAt: ago(14.9) }, undefined, "Cerrada"],
  ["never seen", {}, undefined, "Cerrada"],
  ["seen at no time", { lastSeenAt: "ayer" }, undefined, "Cerrada"],
])("a register that is %s", (_case, fields, openShift, label) => {
  expect(cajaStatusLabel(terminal(fields), openShift, now).label).toBe(label);
});

test("midnight is 00:00", () => {
  expect(formatCajaTime(new Date(2026, 6, 3, 0, 5).toISOString(), now)).toBe("00:05");
});

test("the latest open shift is the register's", () => {
  const at = (id: string, hour: number, fields = {}) =>
    testShift({ id, terminalId: "till-1", openedAt: `2026-07-01T1${hour}:00:00.000Z`, ...fields });
  const shifts = [
    at("early", 1),
    at("late", 3),
    at("same", 3),
    at("closed", 5, { status: "CLOSED" }),
    testShift({ id: "nowhere" }),
  ];
  const byTerminal = openShiftByTerminal(shifts);
  expect([...byTerminal].map(([id, { id: shiftId }]) => [id, shiftId])).toEqual([
    ["till-1", "late"],
  ]);
});

test("registers stand with their store, the main store first", () => {
  const stores = [
    testTenant({ id: "b", tradeName: "Ánfora", parentTenantId: "m" }),
    testTenant({ id: "a", tradeName: "Zeta", parentTenantId: "m" }),
    testTenant({ id: "m", tradeName: "Zeta" }),
  ];
  const terminals = [
    terminal({ id: "2", tenantId: "m", deviceName: "Caja 2" }),
    terminal({ id: "1", tenantId: "m", deviceName: "caja 1" }),
    terminal({ id: "3", tenantId: "m", status: "PENDING" }),
  ];
  const groups = groupCajasByStore(terminals, stores);
  expect(groups.map(({ store, cajas }) => [store.id, cajas.map((caja) => caja.id)])).toEqual([
    ["m", ["1", "2"]],
    ["b", []],
    ["a", []],
  ]);
});
