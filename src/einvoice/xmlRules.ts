/**
 * Models an XML document as a read-only tree of elements and text, builds such trees, and writes
 * them out indented. The builders all end in xmlElement, which drops undefined children so that a
 * caller can name optional parts in place. Writing starts at indentedXml and recurses through
 * linesOfElement, where text and attribute values lose their control characters before they are
 * escaped or wrapped.
 */
export interface XmlElement {
  readonly name: string;
  readonly attributes: Readonly<Record<string, string>>;
  readonly children: readonly XmlNode[];
}

export type XmlNode = XmlElement | XmlText;

export interface XmlText {
  readonly text: string;
  /**
   * Absent counts as false: the text is then escaped instead of wrapped in a CDATA section.
   */
  readonly isCdata?: boolean;
}

/** Children that don't apply are left out. */
export const xmlElement = (
  name: string,
  attributes: XmlElement["attributes"],
  children: readonly (XmlNode | undefined)[],
): XmlElement => ({ name, attributes, children: children.filter((child) => child !== undefined) });

/** An element without attributes that holds others. */
export const branch = (name: string, children: readonly (XmlNode | undefined)[]): XmlElement =>
  xmlElement(name, {}, children);

/**
 * Empty text still makes a child, so it is written as an opening and a closing tag, not as a
 * self-closing one.
 */
export const leaf = (
  name: string,
  text: string,
  attributes: XmlElement["attributes"] = {},
): XmlElement => xmlElement(name, attributes, [{ text }]);

/** What a person wrote. */
export const freeText = (
  name: string,
  text: string | undefined,
  attributes: XmlElement["attributes"] = {},
): XmlElement => xmlElement(name, attributes, [{ text: text ?? "", isCdata: true }]);

const declaration = '<?xml version="1.0" encoding="UTF-8"?>';

/** A document that people can read: each element on its own line, four blanks a level. */
export const indentedXml = (root: XmlElement): string =>
  [declaration, ...linesOfElement(root, "")].join("\n");

function linesOfElement({ name, attributes, children }: XmlElement, indent: string): string[] {
  const pairs = Object.entries(attributes).map(([key, value]) => ` ${key}="${escapeXml(value)}"`);
  const tag = `${name}${pairs.join("")}`;
  if (children.length === 0) return [`${indent}<${tag}/>`];

  // An element is written as holding either elements or text: once one child is an element, any
  // text beside it stays out of the output.
  const elements = children.filter((child) => "name" in child);
  if (elements.length === 0) {
    const text = children.map((child) => ("text" in child ? textToXml(child) : "")).join("");
    return [`${indent}<${tag}>${text}</${name}>`];
  }
  return [
    `${indent}<${tag}>`,
    ...elements.flatMap((element) => linesOfElement(element, `${indent}    `)),
    `${indent}</${name}>`,
  ];
}

/**
 * A "]]>" inside the text would end the section early, so it is split over two sections: a]]>b
 * becomes <![CDATA[a]]]]><![CDATA[>b]]>.
 */
const textToXml = ({ text, isCdata }: XmlText): string =>
  isCdata
    ? `<![CDATA[${withoutControls(text).replaceAll("]]>", "]]]]><![CDATA[>")}]]>`
    : escapeXml(text);

const entities: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
};

/**
 * One pass over the text, so the ampersand of a fresh entity isn't escaped again: a<b becomes
 * a&lt;b.
 */
const escapeXml = (text: string): string =>
  withoutControls(text).replace(/[&<>"]/g, (character) => entities[character] ?? character);

/** XML has no way to write these. */
export const withoutControls = (text: string): string =>
  text.replace(/[^\t\n\r\u0020-\uFFFD]/g, "");
