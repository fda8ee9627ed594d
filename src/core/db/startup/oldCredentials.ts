import { createPasswordHash, legacyIterations, needsRehash } from "#core/device/passwordHash";
import type { LocalDatabase } from "../localDatabase";
import type { User } from "../records/user";

type Writable<T> = { -readonly [Key in keyof T]: T[Key] };

/** A person's record as old versions left it. */
type OldUser = Writable<User> & {
  password?: string;
  pin?: string;
  pinHash?: string;
  pinSalt?: string;
};

const plaintextFields = ["password", "pin", "pinHash", "pinSalt"] as const;

/** People of the first demo businesses, whose passwords everybody knew. */
const legacyDemoUserIds = [
  "user-superadmin-001",
  "user-admin-001",
  "user-cajero-001",
  "user-baker-001",
  "user-admin-002",
  "user-caja-002",
  "user-admin-003",
  "user-caja-003",
];

/** Removes known passwords and administrators' hashes that are too weak. Administrators sign in online again. */
export async function revokeLegacyCredentials(db: LocalDatabase): Promise<void> {
  const isWeakAdmin = ({ role, passwordHash, salt }: User) =>
    (role === "ADMIN" || role === "SUPERADMIN") && passwordHash && needsRehash(salt);
  const revoked = db.users.filter(
    (user) => Boolean(isWeakAdmin(user)) || legacyDemoUserIds.includes(user.id),
  );
  await revoked.modify((user: OldUser) => {
    delete user.password;
    delete user.passwordHash;
    delete user.salt;
  });
}

/** No password or PIN stays readable on a device: one that still serves becomes a hash. */
export async function removePlaintextSecrets(db: LocalDatabase): Promise<void> {
  const old: OldUser[] = await db.users
    .filter((user: OldUser) => plaintextFields.some((field) => user[field]))
    .toArray();
  for (const { id, password, passwordHash, salt } of old) {
    const needsHash = password && !(passwordHash && salt);
    const hash = needsHash ? await createPasswordHash(password, legacyIterations) : {};
    await db.users.where({ id }).modify((user: OldUser) => {
      for (const field of plaintextFields) delete user[field];
      Object.assign(user, hash);
    });
  }
}
