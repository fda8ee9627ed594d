import { type BackendClient, backendClient } from "#core/device/backendClient";
import type { ConsentRecordItem } from "./consents";

export interface ConsentRecord {
  readonly subjectKind: "account";
  /** The account that agreed. */
  readonly subjectId: string;
  readonly items: readonly ConsentRecordItem[];
  /** Where in the application it was asked. */
  readonly source: string;
  readonly page: string;
  readonly locale: string;
}

/** Keeps who agreed to what. Fails with the backend's sentence. */
export async function recordLegalConsents(
  record: ConsentRecord,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<void> {
  const { error } = await backend.rpc("record_legal_consents", consentRpcParams(record));
  if (error) throw new Error(error.message);
}

export const consentRpcParams = (record: ConsentRecord) => ({
  p_subject_kind: record.subjectKind,
  p_subject_id: record.subjectId,
  p_items: record.items,
  p_source: record.source,
  p_page: record.page.slice(0, 200),
  p_locale: record.locale.slice(0, 20),
});
