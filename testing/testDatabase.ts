import { LocalDatabase } from "#core/db/localDatabase";

let count = 0;

/** An empty local database of the test's own. */
export const openTestDatabase = (): LocalDatabase => new LocalDatabase(`test-${++count}`);
