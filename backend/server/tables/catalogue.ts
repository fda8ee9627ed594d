import type { Database } from "../database/database";

export interface Procedure {
  readonly name: string;
  readonly parameters: readonly { readonly name: string; readonly type: string }[];
  /** One value, a list of rows, or nothing at all. */
  readonly answers: "value" | "rows" | "nothing";
}

/** What callers may name: the tables and procedures of the schema "public", as they are right now. */
export class Catalogue {
  private readonly tables = keep(() => this.readTables());
  private readonly procedures = keep(() => this.readProcedures());

  constructor(private readonly database: Database) {}

  /** The types of a table's columns by name, or undefined. */
  async columnsOf(table: string): Promise<ReadonlyMap<string, string> | undefined> {
    return (await this.tables()).get(table);
  }

  async findProcedure(name: string): Promise<Procedure | undefined> {
    return (await this.procedures()).get(name);
  }

  private async readTables() {
    const rows = await this.database.query<{ table: string; column: string; type: string }>(`
      select c.relname::text as table, a.attname::text as column,
        format_type(a.atttypid, a.atttypmod) as type
      from pg_attribute a join pg_class c on c.oid = a.attrelid
      where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v', 'p')
        and a.attnum > 0 and not a.attisdropped
      order by a.attnum`);
    const tables = new Map<string, Map<string, string>>();
    for (const { table, column, type } of rows) {
      tables.set(table, (tables.get(table) ?? new Map()).set(column, type));
    }
    return tables;
  }

  private async readProcedures() {
    const rows = await this.database.query<{ found: string }>(`
      select json_build_object(
        'name', p.proname,
        'parameters', (
          select coalesce(json_agg(json_build_object('name', p.proargnames[i], 'type', format_type(type, null)) order by i), '[]')
          from unnest(p.proargtypes) with ordinality as parameter (type, i)),
        'answers', case when p.prorettype = 'void'::regtype then 'nothing'
          when p.proretset then 'rows' else 'value' end
      )::text as found
      from pg_proc p
      where p.pronamespace = 'public'::regnamespace and p.prokind = 'f'
        and p.prorettype <> 'trigger'::regtype`);
    const procedures = rows.map(({ found }) => JSON.parse(found) as Procedure);
    return new Map(procedures.map((procedure) => [procedure.name, procedure]));
  }
}

/** Reads once. A failure isn't kept: the database may just be starting anew. */
function keep<T>(read: () => Promise<T>): () => Promise<T> {
  let kept: Promise<T> | undefined;
  return () => {
    kept ??= read().catch((error) => {
      kept = undefined;
      throw error;
    });
    return kept;
  };
}

/** A name from the catalogue, ready to stand in a statement. */
export const quoteName = (name: string) => `"${name.replaceAll('"', '""')}"`;
