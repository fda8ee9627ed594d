import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { Database } from "../../../backend/server/database/database";

const scripts = readFileSync(join(import.meta.dirname, "2026-12.sql"), "utf8")
  .split(/^-- FILE /m)
  .slice(1)
  .map((part) => ({ name: part.split("\n", 1)[0] ?? "", text: part.slice(part.indexOf("\n")) }));

/** Fills an untouched database as shops have it from an older version: the one before the file `before`, or the last. */
export async function fillAsBefore(database: Database, before = "999"): Promise<void> {
  await database.run(`create schema migrations; create table migrations.applied (
    name text primary key, digest text not null, applied_at timestamptz not null default now())`);
  for (const { name, text } of scripts) {
    if (name >= before && !name.startsWith("local/")) continue;
    await database.run(text);
    await database.query("insert into migrations.applied (name, digest) values ($1, 'old')", [
      name,
    ]);
  }
}
