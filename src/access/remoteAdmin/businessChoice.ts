import type { TenantId } from "#core/db/records/ids";

// A manager of several businesses says which one he enters while his sign-in waits for it.

export interface ManagedBusiness {
  readonly tenantId: TenantId;
  readonly name: string;
}

interface BusinessQuestion {
  readonly businesses: readonly ManagedBusiness[];
  readonly answer: (tenantId: TenantId) => void;
}

let question: BusinessQuestion | null = null;
const subscribers = new Set<() => void>();

function setQuestion(next: BusinessQuestion | null): void {
  question = next;
  for (const notify of subscribers) notify();
}

export const askForBusiness = (businesses: readonly ManagedBusiness[]): Promise<TenantId> =>
  new Promise((resolve) => {
    setQuestion({
      businesses,
      answer(tenantId) {
        setQuestion(null);
        resolve(tenantId);
      },
    });
  });

/** What must be asked now; null when nothing waits. */
export const businessQuestion = (): BusinessQuestion | null => question;

export function onBusinessQuestion(notify: () => void): () => void {
  subscribers.add(notify);
  return () => subscribers.delete(notify);
}
