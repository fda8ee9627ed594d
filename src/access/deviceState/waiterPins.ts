import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import {
  createPasswordHash,
  verifyPasswordHash,
  waiterPinIterations,
} from "#core/device/passwordHash";

export type WaiterPinHash = Required<Pick<User, "waiterPinHash" | "waiterPinSalt">>;

export async function hashWaiterPin(pin: string): Promise<WaiterPinHash> {
  const { passwordHash, salt } = await createPasswordHash(pin, waiterPinIterations);
  return { waiterPinHash: passwordHash, waiterPinSalt: salt };
}

/** The first waiter with this PIN, or null. */
export async function findWaiterByPin(pin: string, users: readonly User[]): Promise<User | null> {
  for (const user of users) {
    const { role, waiterPinHash, waiterPinSalt } = user;
    if (role !== "WAITER" || !waiterPinHash || !waiterPinSalt) continue;
    if (await verifyPasswordHash(pin, waiterPinHash, waiterPinSalt)) return user;
  }
  return null;
}

/** Whether another waiter than the one who is being edited has it. */
export const isWaiterPinTaken = async (
  pin: string,
  users: readonly User[],
  editedId: UserId | undefined,
): Promise<boolean> =>
  (await findWaiterByPin(
    pin,
    users.filter(({ id }) => id !== editedId),
  )) !== null;
