/*
 * Tests the path of a consent from the ticked boxes to the backend call. It checks which required
 * boxes count as missing, what is recorded for a box left unticked, and how recordLegalConsents
 * shapes its request and passes on an error. A fake rpc stands in for the backend, so nothing goes
 * over the network.
 */
import { expect, test } from "vitest";
import type { BackendClient } from "#core/device/backendClient";
import { buildConsentItems, consentItems, missingRequiredConsents } from "./consents";
import { legalDocuments } from "./legalDocuments";
import { type ConsentRecord, recordLegalConsents } from "./recordLegalConsents";

// The third row ticks privacidad with the string "true", which must still count as missing: a
// looser truthiness check would let it through. The last row shows that refusing marketing blocks
// nothing.
test.each([
  [{}, ["terminos", "privacidad"]],
  [{ terminos: true, marketing: true }, ["privacidad"]],
  [{ terminos: true, privacidad: "true" as unknown as boolean }, ["privacidad"]],
  [{ terminos: true, privacidad: true, marketing: false }, []],
])("with %j ticked, %j is missing", (selection, missing) => {
  expect(missingRequiredConsents(consentItems, selection)).toEqual(missing);
});

test("a no is recorded as well as a yes", async () => {
  const items = buildConsentItems(consentItems, { terminos: true, privacidad: true });
  // Marketing is third in consentItems, hence index 2. The selection does not mention it, and it
  // must still be recorded as false. Its version is that of privacidad, the document that
  // consentDocumentOf gives for it.
  expect(items[2]).toEqual({
    type: "marketing",
    granted: false,
    version: legalDocuments.privacidad.version,
    checkbox_text: "Quiero recibir novedades y ofertas de Zelto por correo o WhatsApp",
    channel: "correo_whatsapp",
  });

  const sent: unknown[] = [];
  // The fake rpc reads this variable at the moment it is called, so assigning it later turns the
  // same backend from succeeding to failing.
  let error: { message: string } | null = null;
  const rpc = async (...call: unknown[]) => {
    sent.push(call);
    return { data: null, error };
  };
  const backend = { rpc } as unknown as Pick<BackendClient, "rpc">;
  // The page is 250 characters long, 9 for "/registro" and 241 for the x's, so the expected p_page
  // below proves the cut to 200.
  const record: ConsentRecord = {
    subjectKind: "account",
    subjectId: "account-1",
    items,
    source: "registro",
    page: `/registro${"x".repeat(241)}`,
    locale: "es-PE",
  };
  await recordLegalConsents(record, backend);
  // Each call is stored as its full argument list, so an extra argument or a second call would
  // fail the comparison too.
  expect(sent).toEqual([
    [
      "record_legal_consents",
      {
        p_subject_kind: "account",
        p_subject_id: "account-1",
        p_items: items,
        p_source: "registro",
        p_page: record.page.slice(0, 200),
        p_locale: "es-PE",
      },
    ],
  ]);

  // The backend reports failure in the resolved value, not by rejecting. recordLegalConsents has
  // to turn that into a thrown error carrying the same message.
  error = { message: "La cuenta no existe." };
  await expect(recordLegalConsents(record, backend)).rejects.toThrow("La cuenta no existe.");
});
