import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { signInService } from "./signInService";

/** Goes on only with the password of the person at the screen. Else it fails with a sentence, which counts the tries left. */
export function useRequiredPassword(): (password: string) => Promise<void> {
  const { user } = useSession();
  return async (password) => {
    const stored = await serviceRegistry.users.getUserById(user.id);
    return signInService.requirePassword(password, stored ?? user);
  };
}

/** Tells whether the person at the screen is who signed in. Fails with a sentence when that can't be told now. */
export function useOwnPassword(): (password: string) => Promise<boolean> {
  const { user } = useSession();
  return async (password) => {
    const stored = await serviceRegistry.users.getUserById(user.id);
    return signInService.verifyAdminPassword(password, stored ?? user);
  };
}

/** The same for what can't be undone: the backend is asked each time. */
export function useHostedPassword(): (password: string) => Promise<void> {
  const { user } = useSession();
  return (password) => signInService.requireHostedPassword(password, user);
}
