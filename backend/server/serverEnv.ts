import type { HttpBindings } from "@hono/node-server";
import type { Origin } from "./addresses";
import type { Caller } from "./tables/caller";

/** What every route finds in its context. */
export interface ServerEnv {
  Bindings: HttpBindings;
  Variables: { origin: Origin; caller: Caller };
}
