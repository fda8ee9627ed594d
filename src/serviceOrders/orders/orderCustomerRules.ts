import type { Customer } from "#core/db/records/customer";
import type { CustomerId, IsoTime, TenantId } from "#core/db/records/ids";
import { normalizeMobile } from "#core/mobileRules";
import { searchText } from "#core/searchText";
import { wordSimilarity } from "#purchasing/scan/matching/wordSimilarityRules";

/** Is one name the other, corrected or written out? */
export function isSamePerson(name: string, other: string): boolean {
  const [one, two] = [wordsOf(name), wordsOf(other)];
  const [shorter, longer] = one.length <= two.length ? [one, two] : [two, one];
  return shorter.every((word) => longer.some((known) => wordSimilarity(word, known) > 0));
}

/** Without initials. */
const wordsOf = (name: string): string[] =>
  searchText(name)
    .split(/[\s.]+/)
    .filter((word) => word.length > 2);

interface NewOwner {
  readonly id: CustomerId;
  readonly tenantId: TenantId;
  readonly name: string;
  readonly phone: string;
  readonly now: IsoTime;
}

/** Somebody whom the store meets with his device. */
export const newDeviceOwner = ({ id, tenantId, name, phone, now }: NewOwner): Customer => ({
  id,
  tenantId,
  name: name.trim(),
  customerType: "RETAIL",
  phone: normalizeMobile(phone) ?? phone,
  creditLimit: 0,
  currentBalance: 0,
  createdAt: now,
  updatedAt: now,
});
