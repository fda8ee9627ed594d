import { demoBakeryId } from "#admin/demo/demoStoreIds";
import { isManagerRole, roleLabels } from "#admin/staff/roleRules";
import type { UserRole } from "#core/db/records/user";
import type { Database } from "../database/database";
import { demoHosts } from "./demoDevices";

interface Person extends Record<string, unknown> {
  readonly name: string;
  readonly email: string;
  readonly role: UserRole;
  /** Of the branch where this person works; null in the main store. */
  readonly branch: string | null;
}

/** Who can sign in and where, for the console. */
export async function describeDemo(
  database: Database,
  password: string,
  address: string,
): Promise<string> {
  const people = await database.query<Person>(
    `select person.data ->> 'name' as name, person.data ->> 'email' as email,
      person.data ->> 'role' as role, branch.data ->> 'storeName' as branch
    from sync_records person
    left join sync_records branch on branch.entity = 'tenants' and branch.id = person.tenant_id
      and branch.data ->> 'parentTenantId' = $1
    where person.entity = 'users' and person.deleted_at is null
      and private.business_root(person.tenant_id) = $1
    order by person.tenant_id, person.id`,
    [demoBakeryId],
  );
  const addressOf = (host: string) => {
    const url = new URL(address);
    url.hostname = host;
    return url.origin;
  };
  const line = ({ name, email, role, branch }: Person) =>
    `  ${email.padEnd(27)}${name}, ${roleLabels[role].toLowerCase()}${branch ? ` en ${branch}` : ""}`;

  return `
La panadería de prueba tiene dos equipos. Ábrelos en Chrome, Edge o Firefox:
  ${addressOf(demoHosts.till).padEnd(37)}su caja
  ${addressOf(demoHosts.newDevice).padEnd(37)}un equipo nuevo, que pide acceso
Lo que imprimen se lee en ${address}/papel, y sus comprobantes electrónicos llegan a ${address}/sunat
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
