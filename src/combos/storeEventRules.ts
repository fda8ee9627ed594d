import type { Tenant } from "#core/db/records/tenant";

/** A match, a fair or a campaign for which packs are worth preparing. */
export type StoreEvent = NonNullable<Tenant["comboEvents"]>[number];

export const storeEventKinds = [
  { value: "PARTIDO", label: "Partido" },
  { value: "FESTIVIDAD_LOCAL", label: "Fiesta local" },
  { value: "PROMOCION", label: "Campana propia" },
  { value: "OTRO", label: "Otro" },
] as const;

export type StoreEventKind = (typeof storeEventKinds)[number]["value"];

export const eventKindLabel = (kind: string): string =>
  storeEventKinds.find(({ value }) => value === kind)?.label ?? "Otro";
