/*
 * Turns records and an export definition into the description of a workbook, not yet into a file.
 * For a period the records are first split by month, and the same groups feed the summary, the
 * month sheets and the charts. A snapshot skips the split and puts all records on one sheet. Both
 * ways share the helpers for titles and charts.
 */
import { letScreenAnswer, mapInTurns } from "#core/inTurns";
import type { ChartKind, ChartSpec } from "../workbook/chartRules";
import type { SheetSpec, SheetTitle, WorkbookSpec } from "../workbook/workbookRules";
import type { ChartContext, ChartOption, ExportDefinition } from "./exportDefinitionRules";
import {
  type ExportPeriod,
  exportPeriodLabel,
  groupByMonth,
  monthAt,
  monthsOfPeriod,
} from "./exportPeriodRules";

interface ExportOptions {
  readonly business: string;
  readonly storeLabel: string;
  /** The kind of each chart that was chosen, by its id. */
  readonly charts: ReadonlyMap<string, ChartKind>;
  readonly now: Date;
}

interface PeriodOptions extends ExportOptions {
  readonly period: ExportPeriod;
  /** Gets how much is done, from 0 to 1. */
  readonly onProgress?: (part: number) => void;
}

/** One sheet for each month; for a year a summary before them. The screen can answer in between. */
export async function buildPeriodWorkbook<Entry>(
  definition: ExportDefinition<Entry>,
  records: readonly Entry[],
  options: PeriodOptions,
): Promise<WorkbookSpec> {
  const { period, now } = options;
  const { report, columns } = definition;
  const months = monthsOfPeriod(period, now);
  // Groups and months match by position, which the summary and the sheets rely on. Records outside
  // these months drop out here.
  const groups = groupByMonth(records, months, definition.dateOf);
  const summary = period.kind === "YEAR" && months.length > 0 ? definition.summary : undefined;
  const periodLabel = exportPeriodLabel(period);
  const titleFor = (label: string) => sheetTitle(definition, options, label);
  const chosen = chosenCharts(definition, options);

  // All charts together count as one step, so a month with charts reports 0.5 and then 1. Each
  // step counted here needs its one call of finishStep, or the progress won't end at 1.
  const steps = months.length + (summary ? 1 : 0) + (chosen.length > 0 ? 1 : 0);
  let doneSteps = 0;
  async function finishStep() {
    doneSteps += 1;
    options.onProgress?.(doneSteps / steps);
    await letScreenAnswer();
  }

  const sheets: SheetSpec[] = [];
  if (summary) {
    const rows = await mapInTurns([...months.entries()], ([index, month]) =>
      summary.row(month, groups[index] ?? []),
    );
    sheets.push({ name: "RESUMEN", title: titleFor(periodLabel), columns: summary.columns, rows });
    await finishStep();
  }
  for (const [index, { name, year }] of months.entries()) {
    const rows = definition.toRows(groups[index] ?? []);
    sheets.push({ name, title: titleFor(`${name} ${year}`), columns, rows });
    await finishStep();
  }
  // A year that hasn't begun has no months; it still gets one sheet with the columns and no rows.
  if (sheets.length === 0) {
    sheets.push({ name: periodLabel, title: titleFor(periodLabel), columns, rows: [] });
  }
  const charts = await buildCharts(chosen, { period, months, groups, now });
  if (charts.length > 0) await finishStep();
  return { title: `${report} ${periodLabel}`, sheets, charts };
}

export const snapshotLabel = "Al día de hoy";

/** The records as they are now, on one sheet. */
export async function buildSnapshotWorkbook<Entry>(
  definition: ExportDefinition<Entry>,
  records: readonly Entry[],
  options: ExportOptions,
): Promise<WorkbookSpec> {
  const { report, columns, snapshot } = definition;
  const { now } = options;
  // A chart's context needs a period, so the running month fills that place, though the records
  // aren't limited to it.
  const period = { kind: "MONTH", ...monthAt(now) } as const;
  const sheet = {
    name: snapshot?.sheetName ?? report.toUpperCase(),
    title: sheetTitle(definition, options, snapshotLabel),
    columns,
    rows: definition.toRows(records),
    emptyMessage: snapshot?.emptyMessage,
  };
  // One group holds all the records, even those without a date, while the list of months stays
  // empty. Here the two don't match by position.
  const context = { period, months: [], groups: [records], now };
  return {
    title: `${report} ${snapshotLabel}`,
    sheets: [sheet],
    charts: await buildCharts(chosenCharts(definition, options), context),
  };
}

const sheetTitle = (
  { report }: Pick<ExportDefinition<never>, "report">,
  { business, storeLabel, now }: ExportOptions,
  period: string,
): SheetTitle => ({ business, report, store: storeLabel, period, generatedAt: now });

interface ChosenChart<Entry> {
  readonly option: ChartOption<Entry>;
  readonly kind: ChartKind;
}

/** In the order of the definition. A kind that it doesn't offer is none. */
const chosenCharts = <Entry>(
  { charts = [] }: ExportDefinition<Entry>,
  chosen: Pick<ExportOptions, "charts">,
): ChosenChart<Entry>[] =>
  charts.flatMap((option) => {
    // A chart that nobody chose has no entry in the map, and the empty list makes it vanish from
    // the result.
    const kind = chosen.charts.get(option.id);
    return kind && option.kinds.includes(kind) ? [{ option, kind }] : [];
  });

function buildCharts<Entry>(
  chosen: readonly ChosenChart<Entry>[],
  context: ChartContext<Entry>,
): Promise<ChartSpec[]> {
  // Taken from the groups, so the charts of a period cover the same records as its month sheets.
  const records = context.groups.flat();
  return mapInTurns(chosen, ({ option, kind }) => option.build(records, kind, context));
}
