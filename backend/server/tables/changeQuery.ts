import type { SqlValue } from "../database/database";
import { quoteName } from "./catalogue";
import { RequestError } from "./requestError";
import { findColumn, parseAddress, type TableColumns } from "./selectQuery";

export interface ChangeQuery {
  readonly statement: string;
  readonly values: readonly SqlValue[];
}

export type ChangeMethod = "POST" | "PATCH" | "DELETE";

interface ChangeRequest {
  readonly method: ChangeMethod;
  readonly parameters: URLSearchParams;
  /** The row to insert or the fields to set, as JSON text: numbers stay exact. A deletion has none. */
  readonly body: string;
  /** The names in it. */
  readonly fields: readonly string[];
  readonly wantsRows: boolean;
}

/**
 * Translates a change of a table by the client library: one new row, or an update or a deletion of those that a filter
 * lets through. The rights of the caller decide which of them he may touch.
 */
export function parseChange(
  table: string,
  columns: TableColumns,
  { method, parameters, body, fields, wantsRows }: ChangeRequest,
): ChangeQuery {
  const given = fields.map((name) => findColumn(table, columns, name));
  const bound = method === "DELETE" ? [] : [body];
  const address = parseAddress(table, columns, parameters, bound);
  const isFiltered = address.where !== "";
  const isPaged = address.order !== "" || address.limit !== "" || address.offset > 0;
  // Without a filter a slip would change the whole table; a page of a change means nothing.
  if (
    isPaged ||
    isFiltered === (method === "POST") ||
    (given.length === 0) !== (method === "DELETE")
  ) {
    throw new RequestError(400, "PGRST100", "La nube no entiende este cambio.");
  }

  const target = `public.${quoteName(table)}`;
  const types = fields.map((name) => `${quoteName(name)} ${columns.get(name)}`).join(", ");
  const source = `select ${given.join(", ")} from json_to_record($1::json) as given (${types})`;
  const changes: Record<ChangeMethod, string> = {
    POST: `insert into ${target} (${given.join(", ")}) ${source}`,
    PATCH: `update ${target} set (${given.join(", ")}) = (${source}) ${address.where}`,
    DELETE: `delete from ${target} ${address.where}`,
  };
  const returning = wantsRows ? ` returning ${address.selection}` : "";
  return { statement: changes[method] + returning, values: address.values };
}
