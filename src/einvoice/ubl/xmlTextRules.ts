import type { XmlElement, XmlNode } from "../xmlRules";

/** The document as it is stored and sent, without a blank between its elements. */
export const serializeXml = (root: XmlElement): string =>
  `<?xml version="1.0" encoding="utf-8"?>\n${elementText(root)}\n`;

function elementText({ name, attributes, children }: XmlElement): string {
  const pairs = Object.entries(attributes).map(
    ([key, value]) => ` ${key}="${escaped(value, attributeEntities)}"`,
  );
  const tag = `${name}${pairs.join("")}`;
  return children.length === 0
    ? `<${tag}/>`
    : `<${tag}>${children.map(nodeText).join("")}</${name}>`;
}

function nodeText(node: XmlNode): string {
  if ("name" in node) return elementText(node);
  return node.isCdata
    ? `<![CDATA[${node.text.replaceAll("]]>", "]]]]><![CDATA[>")}]]>`
    : escaped(node.text, textEntities);
}

/**
 * The one form that a signature is reckoned from (Canonical XML 1.0), for documents that declare all namespaces on
 * their root. A part of a document inherits those declarations.
 */
export function canonicalXml(
  { name, attributes, children }: XmlElement,
  inherited: XmlElement["attributes"] = {},
): string {
  const pairs = Object.entries({ ...attributes, ...inherited })
    .sort(([a], [b]) => Number(isNamespace(b)) - Number(isNamespace(a)) || (a < b ? -1 : 1))
    .map(([key, value]) => ` ${key}="${escaped(value, canonicalAttributeEntities)}"`);
  const content = children.map((child) =>
    "name" in child ? canonicalXml(child) : escaped(child.text, textEntities),
  );
  return `<${name}${pairs.join("")}>${content.join("")}</${name}>`;
}

const isNamespace = (attribute: string): boolean => /^xmlns(:|$)/.test(attribute);

type Entities = Readonly<Record<string, string>>;

const textEntities: Entities = { "&": "&amp;", "<": "&lt;", ">": "&gt;", "\r": "&#xD;" };
const attributeEntities: Entities = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };
const canonicalAttributeEntities: Entities = {
  "&": "&amp;",
  "<": "&lt;",
  '"': "&quot;",
  "\t": "&#x9;",
  "\n": "&#xA;",
  "\r": "&#xD;",
};

const escaped = (text: string, entities: Entities): string =>
  text.replace(/[&<>"\t\n\r]/g, (character) => entities[character] ?? character);
