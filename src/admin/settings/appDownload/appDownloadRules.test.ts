/*
 * Checks how the server's release answer is read and how the download rows are ordered by user
 * agent.
 */
import { expect, test } from "vitest";
import { appDownloadRows, parseInstaller } from "./appDownloadRules";

const installer = { version: "0.2.12", url: "https://caja.pe/descargar/zelto.exe" };

// The first answer carries an extra files key that the expected result lacks: only version and url
// may come through.
test.each([
  ["a release with an installer", { ...installer, files: [] }, installer],
  ["one without", { version: "0.2.12", files: [] }, null],
  ["a link that would run code", { version: "0.2.12", url: "javascript:alert(1)" }, null],
  ["no object at all", null, null],
])("reads %s", (_case, answer, expected) => {
  expect(parseInstaller(answer)).toEqual(expected);
});

test("offers first what fits the browser's device, and says what is still missing", () => {
  // The store address is null here, so Android has no link in either order.
  const offered = (userAgent: string) =>
    appDownloadRows(installer, null, userAgent).map(({ label, href }) => [label, href]);
  const windows = ["Windows", installer.url];
  expect(offered("Mozilla/5.0 (Windows NT 10.0)")).toEqual([windows, ["Android", null]]);
  expect(offered("Mozilla/5.0 (Linux; Android 14)")).toEqual([["Android", null], windows]);
});
