import { cutText, element, escapeXml, namespaces, xmlDeclaration } from "./xml";

/** Excel calls the whole file damaged when a cell holds more. */
const longestCellText = 32_767;

/** Every text of the workbook, once. Cells name theirs by its place. */
export class SharedStringTable {
  readonly #places = new Map<string, number>();
  #uses = 0;

  placeOf(text: string): number {
    this.#uses += 1;
    const cellText = cutText(text, longestCellText);
    const known = this.#places.get(cellText);
    if (known !== undefined) return known;
    const place = this.#places.size;
    this.#places.set(cellText, place);
    return place;
  }

  *xml(): Generator<void, string> {
    const items: string[] = [];
    for (const text of this.#places.keys()) {
      const space = /^\s|\s$|\n/.test(text) ? ' xml:space="preserve"' : "";
      items.push(`<si><t${space}>${escapeXml(text)}</t></si>`);
      yield;
    }
    const counts = { count: this.#uses, uniqueCount: this.#places.size };
    return (
      xmlDeclaration + element("sst", { xmlns: namespaces.spreadsheet, ...counts }, items.join(""))
    );
  }
}
