/*
 * Sends a manager's access e-mail and turns the answer into a sentence to show. A ref holds the
 * lock, while two states tell the screen whose e-mail is under way and how the last one ended.
 */
import { useRef, useState } from "react";
import { useSession } from "#app/session";
import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { accessInvitationText, canReceiveAccessEmail } from "./accessEmailRules";
import { sendAdminCredentials } from "./adminInvitations";

interface Feedback {
  readonly message: string;
  readonly isError: boolean;
}

/** Sends managers the e-mail with which they get in, one at a time. */
export function useAdminAccessSender() {
  const { storeId } = useSession();
  const isSending = useRef(false); // a second press can come before the next render
  const [invitingUserId, setInvitingUserId] = useState<UserId | null>(null);
  const [feedback, setFeedback] = useState<Feedback | null>(null);

  async function sendAccess(person: User): Promise<void> {
    // The lock is tested and set before the first await, so a second call finds it closed. A
    // refused call leaves the earlier feedback standing.
    if (isSending.current || !canReceiveAccessEmail(person)) return;
    isSending.current = true;
    setInvitingUserId(person.id);
    setFeedback(null);
    // Someone with an empty tenantId is treated as belonging to the session's store.
    const answer = await sendAdminCredentials(person.tenantId || storeId, person.email);
    setFeedback(
      answer.ok
        ? { message: accessInvitationText(answer.value.email), isError: false }
        : { message: `No se envió el acceso: ${answer.error}`, isError: true },
    );
    setInvitingUserId(null);
    isSending.current = false;
  }

  return { sendAccess, invitingUserId, feedback };
}
