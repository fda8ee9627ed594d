import type { DBCore } from "dexie";
import { LocalDatabase } from "#core/db/localDatabase";
import { isTrackedEntity } from "#core/db/syncedEntities";

/**
 * The local database as the services of the screens use it. Whoever may only look into a business changes none of its
 * records, whichever screen he uses. Sync, sign-in and the platform's own operations use `localDb`, and go on.
 */
export class BusinessDatabase extends LocalDatabase {
  isReadOnly = false;

  constructor(name?: string) {
    super(name);
    this.use({ stack: "dbcore", name: "readOnly", create: (core) => this.#guard(core) });
  }

  #guard(core: DBCore): DBCore {
    return {
      ...core,
      table: (name) => {
        const table = core.table(name);
        return {
          ...table,
          mutate: async (request) => {
            if (this.isReadOnly && isTrackedEntity(name)) {
              throw new Error(
                "Modo Soporte Tecnico (Solo Lectura): los datos de este negocio no se pueden modificar.",
              );
            }
            return table.mutate(request);
          },
        };
      },
    };
  }
}

export const businessDb = new BusinessDatabase();
