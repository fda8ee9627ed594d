import { distinctCategories } from "#catalog/categories/categoryRules";
import { formatCents, parseAmountCents } from "#core/db/money/cents";
import type { ModifierGroup, ModifierOption, Station } from "#core/db/records/salon";
import { modifierRuleText } from "../kitchen/modifierRules";

/** Those offered, and what the record has besides. */
export const offeredCategories = (offered: readonly string[], own: readonly string[]): string[] =>
  distinctCategories([...offered, ...own]);

/** "Bebidas, Jugos · Impresora 10.0.0.50:9100" */
export const stationDetail = ({ categories, printerTarget }: Station): string =>
  `${categories.join(", ") || "Sin categorías"}${printerTarget ? ` · Impresora ${printerTarget}` : ""}`;

/** "Elige 1 · Término medio, Queso (3.50)" */
export const modifierGroupDetail = (group: ModifierGroup): string => {
  const answers = group.options.map(({ name, priceDeltaCents }) =>
    priceDeltaCents === 0 ? name : `${name} (${formatCents(priceDeltaCents)})`,
  );
  return `${modifierRuleText(group)} · ${answers.join(", ")}`;
};

/** An answer as it is typed. */
export interface AnswerRow {
  readonly id: string;
  readonly name: string;
  readonly surcharge: string;
}

export const answerRowsOf = ({ options }: ModifierGroup): AnswerRow[] =>
  options.map(({ id, name, priceDeltaCents }) => ({
    id,
    name,
    surcharge: priceDeltaCents === 0 ? "" : formatCents(priceDeltaCents),
  }));

export function answersOf(rows: readonly AnswerRow[]): ModifierOption[] {
  return rows.map(({ id, name, surcharge }) => ({
    id,
    name: name.trim(),
    priceDeltaCents: surcharge.trim() ? surchargeCents(surcharge.trim()) : 0,
  }));
}

function surchargeCents(text: string): number {
  try {
    return parseAmountCents(text);
  } catch (cause) {
    throw new Error("Un recargo no es un monto válido (usa hasta 2 decimales, por ejemplo 3.50)", {
      cause,
    });
  }
}
