/**
 * Small tools that write XML as plain text, with the namespaces that the parts of a workbook
 * share. `element` builds a tag and escapes its attributes through `escapeXml`, but takes children
 * as they come, so whoever passes text as a child must escape it first. `relationshipsXml` builds
 * on it and numbers its entries by their order.
 */
export const xmlDeclaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

const officeDocument = "http://schemas.openxmlformats.org/officeDocument/2006";
const openPackage = "http://schemas.openxmlformats.org/package/2006";

export const namespaces = {
  spreadsheet: "http://schemas.openxmlformats.org/spreadsheetml/2006/main",
  relationships: `${officeDocument}/relationships`,
  extendedProperties: `${officeDocument}/extended-properties`,
  packageRelationships: `${openPackage}/relationships`,
  contentTypes: `${openPackage}/content-types`,
  coreProperties: `${openPackage}/metadata/core-properties`,
  drawing: "http://schemas.openxmlformats.org/drawingml/2006/main",
  chart: "http://schemas.openxmlformats.org/drawingml/2006/chart",
  spreadsheetDrawing: "http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing",
};

type Attributes = Readonly<Record<string, string | number | undefined>>;

/** The children are XML already, the attributes aren't. Undefined ones are left out. */
export function element(name: string, attributes: Attributes, ...children: readonly string[]) {
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => ` ${key}="${escapeXml(String(value))}"`);
  const start = `<${name}${written.join("")}`;
  // An empty string still counts as a child: it gives `<a></a>` instead of `<a/>`.
  return children.length > 0 ? `${start}>${children.join("")}</${name}>` : `${start}/>`;
}

export type Relationship = readonly [type: string, target: string];

/** The relationships part of a part, numbered rId1, rId2 and so on. */
export function relationshipsXml(relationships: readonly Relationship[]): string {
  // A type that starts with "http" is taken as complete; "styles" and the like get the usual
  // namespace in front.
  const list = relationships.map(([type, target], index) =>
    element("Relationship", {
      Id: `rId${index + 1}`,
      Type: type.startsWith("http") ? type : `${namespaces.relationships}/${type}`,
      Target: target,
    }),
  );
  return (
    xmlDeclaration + element("Relationships", { xmlns: namespaces.packageRelationships }, ...list)
  );
}

/**
 * Most texts need no change and pass with two quick tests. The ampersand goes first, or those of
 * the other replacements would be escaped again: "<" would end as "&amp;lt;".
 */
export function escapeXml(text: string): string {
  const allowed = forbidden.test(text) ? text.replaceAll(everyForbidden, "") : text;
  return special.test(allowed)
    ? allowed
        .replaceAll("&", "&amp;")
        .replaceAll("<", "&lt;")
        .replaceAll(">", "&gt;")
        .replaceAll('"', "&quot;")
        .replaceAll("'", "&apos;")
    : allowed;
}

const special = /[&<>"']/;
// biome-ignore lint/suspicious/noControlCharactersInRegex: XML can't hold them at all
const forbidden = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/;
/**
 * Kept apart from `forbidden`, because a global expression remembers its position between calls of
 * `test` and would miss matches.
 */
const everyForbidden = new RegExp(forbidden, "g");

/** The beginning of a text that is too long, without half a character at its end. */
export const cutText = (text: string, length: number): string =>
  text.length > length ? text.slice(0, length).replace(/[\ud800-\udbff]$/, "") : text;
