import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { projectFolder } from "../backend/server/projectFolder";
import { wholeRecords, wholeTillRecords } from "./wholeRecords";

// What the types of records name without a question mark, read where they are written: nothing of a type is left at run
// time.

const databaseFolder = join(projectFolder, "src/core/db");
const read = (file: string) => readFileSync(join(databaseFolder, file), "utf8");

interface Field {
  readonly name: string;
  readonly isNeeded: boolean;
  readonly type: string;
  readonly isList: boolean;
}

const fieldsOfTypes = readTypes();

function readTypes(): Map<string, readonly Field[]> {
  const source = readdirSync(join(databaseFolder, "records"))
    .map((file) => read(`records/${file}`))
    .join("\n");
  const types = new Map<string, { parents: readonly string[]; own: readonly Field[] }>();
  for (const [, name = "", parents = "", body = ""] of source.matchAll(
    /^(?:export )?interface (\w+)(?: extends ([\w, ]+))? \{\n(.*?)\n\}/gms,
  )) {
    const own = [...body.matchAll(/^ {2}readonly (\w+)(\??):\s+(?:readonly )?(\w*)(\[.)?/gm)].map(
      ([, field = "", mark, type = "", bracket]) => ({
        ...{ name: field, isNeeded: !mark, isList: bracket === "[]" },
        type: bracket === '["' ? "" : type, // a field of another type
      }),
    );
    types.set(name, { parents: parents.split(", ").filter(Boolean), own });
  }
  const fieldsOf = (name: string): readonly Field[] => {
    const { parents = [], own = [] } = types.get(name) ?? {};
    const inherited = parents.flatMap(fieldsOf);
    return [...inherited.filter((field) => own.every(({ name }) => name !== field.name)), ...own];
  };
  return new Map([...types.keys()].map((name) => [name, fieldsOf(name)]));
}

const typesOfTables = new Map(
  [...read("localDatabase.ts").matchAll(/declare readonly (\w+): Table<(\w+), string>/g)].map(
    ([, table = "", type = ""]) => [table, type],
  ),
);

/** The paths of all fields that a record of this kind needs, also in what it holds: "items[*].productId". */
export const neededPaths = (entity: string): string[] =>
  pathsOf(typesOfTables.get(entity) ?? "").sort();

const pathsOf = (type: string): string[] =>
  (fieldsOfTypes.get(type) ?? []).flatMap((field) => [
    ...(field.isNeeded ? [field.name] : []),
    ...pathsOf(field.type).map((path) => `${field.name}${field.isList ? "[*]" : ""}.${path}`),
  ]);

const samples = { ...wholeRecords, ...wholeTillRecords };

/** A record of a store that says no more than it must, besides what a test is about. */
export function withNeededFields(store: string, entity: string, data: object): object {
  const paths = neededPaths(entity).filter((path) => path !== "id");
  const whole = complete(data, Reflect.get(samples, entity), paths);
  const isNamed = (field: string) => Reflect.has(data, field);
  const places = ["tenantId", "storeId"].filter((field) => Reflect.has(whole, field));
  return {
    ...whole,
    ...Object.fromEntries(places.filter((one) => !isNamed(one)).map((one) => [one, store])),
  };
}

function complete(value: object, sample: object | undefined, paths: readonly string[]): object {
  const result: Record<string, unknown> = { ...value };
  for (const path of paths) {
    const [, field = "", rest] = path.match(/^(\w+)(?:\[\*\])?(?:\.(.+))?$/) ?? [];
    const usual = Reflect.get(sample ?? {}, field);
    if (!(rest || field in value)) result[field] = usual;
    if (!rest) continue;
    if (Array.isArray(result[field]))
      result[field] = result[field].map((one: unknown) => completePart(one, usual?.[0], rest));
    else if (result[field]) result[field] = completePart(result[field], usual, rest);
  }
  return result;
}

const completePart = (part: unknown, sample: object | undefined, path: string): unknown =>
  typeof part === "object" && part !== null ? complete(part, sample, [path]) : part;
