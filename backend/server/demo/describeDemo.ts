import { demoBakeryId } from "#admin/demo/demoStoreIds";
import { isManagerRole, roleLabels } from "#admin/staff/roleRules";
import type { UserRole } from "#core/db/records/user";
import type { Database } from "../database/database";
import { demoHosts } from "./demoDevices";

interface Person extends Record<string, unknown> {
  readonly name: string;
  readonly email: string;
  readonly role: UserRole;
}

/** Who can sign in and where, for the console. */
export async function describeDemo(
  database: Database,
  password: string,
  address: string,
): Promise<string> {
  const people = await database.query<Person>(
    `select data ->> 'name' as name, data ->> 'email' as email, data ->> 'role' as role
    from sync_records where tenant_id = $1 and entity = 'users' and deleted_at is null
    order by id`,
    [demoBakeryId],
  );
  const addressOf = (host: string) => {
    const url = new URL(address);
    url.hostname = host;
    return url.origin;
  };
  const line = ({ name, email, role }: Person) =>
    `  ${email.padEnd(27)}${name}, ${roleLabels[role].toLowerCase()}`;

  return `
La panadería de prueba tiene dos equipos. Ábrelos en Chrome, Edge o Firefox:
  ${addressOf(demoHosts.till).padEnd(37)}su caja
  ${addressOf(demoHosts.newDevice).padEnd(37)}un equipo nuevo, que pide acceso
Lo que imprimen se lee en ${address}/papel
«npm run till -- --demo» abre otra caja suya, que también arranca y vende sin este servidor.

Entran con la contraseña ${password}
${people
  .filter(({ role }) => isManagerRole(role))
  .map(line)
  .join("\n")}
y solo en la caja:
${people
  .filter(({ role }) => !isManagerRole(role))
  .map(line)
  .join("\n")}
`;
}
