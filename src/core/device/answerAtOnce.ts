import type { SupabaseClient } from "@supabase/supabase-js";

/**
 * By itself the client repeats a read that found no connection for seven seconds before it says so. Being offline is an
 * ordinary answer here, and whoever asked decides when to ask again. The client offers no setting for this.
 */
export function answerAtOnce<Client extends SupabaseClient>(client: Client): Client {
  Object.assign(Reflect.get(client, "rest"), { retry: false });
  return client;
}
