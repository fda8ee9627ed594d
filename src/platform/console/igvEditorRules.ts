/*
 * Turns IGV periods into rows of text for editing, and rows back into periods. An open end or a
 * missing note is an empty string in the row.
 */
import type { IgvPeriod } from "#core/db/records/tenant";
import { sortIgvPeriods } from "#einvoice/igvScheduleRules";

/** A period as it is typed. */
export interface IgvRow {
  readonly key: string;
  readonly validFrom: string;
  readonly validUntil: string;
  readonly rate: string;
  readonly note: string;
}

export const shortestReason = 5;

export const newIgvRow = (key: string): IgvRow => ({
  key,
  validFrom: "",
  validUntil: "",
  rate: "",
  note: "",
});

export const igvRowsOf = (
  schedule: readonly IgvPeriod[] | undefined,
  newKey: () => string,
): IgvRow[] =>
  sortIgvPeriods(schedule ?? []).map(({ validFrom, validUntil, rate, note }) => ({
    key: newKey(),
    validFrom,
    validUntil: validUntil ?? "",
    rate,
    note: note ?? "",
  }));

/**
 * Converts without checking: " 10,5 " becomes "10.5", but a blank rate stays blank. An empty note
 * adds no `note` key at all.
 */
export const igvPeriodFromRow = ({ validFrom, validUntil, rate, note }: IgvRow): IgvPeriod => ({
  validFrom,
  validUntil: validUntil || null,
  rate: rate.trim().replace(",", "."),
  ...(note.trim() && { note: note.trim() }),
});
