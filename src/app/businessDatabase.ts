import type { DBCore } from "dexie";
import { LocalDatabase, localDb } from "#core/db/localDatabase";
import { isTrackedEntity } from "#core/db/syncedEntities";

export interface BusinessAccess {
  /** Whoever works here may only look. */
  isReadOnly: boolean;
}

/**
 * The local database as the services of the screens use it, on a connection of its own. Whoever may only look into a
 * business changes none of its records, whichever screen he uses. Sync, sign-in, background work and the platform's own
 * operations use `localDb`, and go on.
 */
export function openBusinessDatabase(name: string, access: BusinessAccess): LocalDatabase {
  const db = new LocalDatabase(name);
  db.use({ stack: "dbcore", name: "readOnly", create: (core) => withGuard(core, access) });
  return db;
}

const withGuard = (core: DBCore, access: BusinessAccess): DBCore => ({
  ...core,
  table(name) {
    const table = core.table(name);
    return {
      ...table,
      async mutate(request) {
        if (access.isReadOnly && isTrackedEntity(name)) {
          throw new Error(
            "Modo Soporte Tecnico (Solo Lectura): los datos de este negocio no se pueden modificar.",
          );
        }
        return table.mutate(request);
      },
    };
  },
});

export const businessAccess: BusinessAccess = { isReadOnly: false };

export const businessDb = openBusinessDatabase(localDb.name, businessAccess);
