/*
 * Asks what to export, then loads the records and builds a workbook from them. The picks sit in
 * one state object, and each render derives from it the month and the charts that really apply.
 * useExcelFile gets the job to run: it loads, builds and names the file, along one path for
 * definitions with a snapshot and another for those with a period.
 */
import { Download, Sheet } from "lucide-react";
import { useId, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { businessDisplayName, storeDisplayName } from "#app/widgets/displayNameRules";
import { FieldGrid } from "#app/widgets/Field";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { limaDate, monthNames } from "#core/calendar";
import type { Tenant } from "#core/db/records/tenant";
import type { ChartKind } from "../workbook/chartRules";
import { ChartChoices } from "./ChartChoices";
import { ExcelFileStatus } from "./ExcelFileStatus";
import styles from "./ExportExcelForm.module.css";
import type { ExportDefinition, StoreScope } from "./exportDefinitionRules";
import {
  type ExportPeriod,
  type ExportRange,
  exportYears,
  lastExportMonth,
  monthAt,
  periodRange,
  periodStamp,
} from "./exportPeriodRules";
import { buildPeriodWorkbook, buildSnapshotWorkbook, snapshotLabel } from "./exportWorkbook";
import { useExcelFile } from "./useExcelFile";

export interface ExportExcelFormProps<Entry> {
  definition: ExportDefinition<Entry>;
  /** The records of the period. For those as they are now, the range is empty and says nothing. */
  load(scope: StoreScope, range: ExportRange): Promise<readonly Entry[]>;
  canChooseAllStores?: boolean | undefined;
  /** The store on the screen, where it isn't the one that somebody works for. */
  storeOnScreen?: Tenant | null | undefined;
  onClose: () => void;
}

/**
 * What was picked, kept even while it doesn't apply. Read month and charts from the derived
 * constants in the form when making the file, not from here.
 */
interface Choices {
  readonly periodKind: ExportPeriod["kind"];
  readonly year: number;
  /**
   * Counted from 0, as an index into monthNames. It may lie past the last month on offer for the
   * year.
   */
  readonly month: number;
  readonly content: "TABLES" | "CHARTS";
  /**
   * Survives a switch to "TABLES", so the ticked charts are back on return.
   */
  readonly charts: ReadonlyMap<string, ChartKind>;
  readonly scope: StoreScope;
}

export function ExportExcelForm<Entry>(props: ExportExcelFormProps<Entry>) {
  const { definition, canChooseAllStores = false, onClose } = props;
  const { charts: chartOptions = [], snapshot } = definition;
  const { store } = useSession();
  // Only the store label follows the store on the screen; the business name further down comes
  // from the session's store.
  const storeName = storeDisplayName(props.storeOnScreen ?? store, "Tienda actual");
  const id = useId();
  // Set once on opening, so the years and months on offer don't shift while the form stays open.
  const [openedAt] = useState(() => new Date());
  // monthAt fills in year and month from the opening moment. Each chart starts ticked with its
  // first kind, though none is drawn until the content is "CHARTS".
  const [choices, setChoices] = useState<Choices>({
    periodKind: "MONTH",
    ...monthAt(openedAt),
    content: "TABLES",
    charts: new Map(chartOptions.map(({ id, kinds: [first] }) => [id, first])),
    scope: "CURRENT",
  });
  const { periodKind, year, content, scope } = choices;
  const lastMonth = lastExportMonth(year, openedAt);
  // Moving to a year with fewer months on offer caps the month: a picked 11 with a last month of 4
  // gives 4. The state still holds 11, so going back to the former year restores it.
  const month = Math.min(choices.month, lastMonth);
  // With "TABLES" the workbook gets an empty map, whatever is ticked.
  const charts = content === "CHARTS" ? choices.charts : new Map<string, ChartKind>();
  const lacksChart = content === "CHARTS" && charts.size === 0;

  const excel = useExcelFile(async (onProgress) => {
    // Taken anew at each run, unlike openedAt, so a retry in a form left open carries the current
    // time.
    const now = new Date();
    const options = {
      business: businessDisplayName(store, "Mi negocio"),
      storeLabel: scope === "ALL" ? "Todas las tiendas" : storeName,
      charts,
      now,
    };
    const { filePrefix } = definition;
    // This path ignores the period choices, names the file by today's date and passes no
    // onProgress to the builder.
    if (snapshot) {
      const records = await props.load(scope, { from: now, to: now });
      const workbook = await buildSnapshotWorkbook(definition, records, options);
      return { name: `${filePrefix}_${limaDate(now)}.xlsx`, workbook };
    }
    // A full year leaves the month out, so a month picked earlier has no effect on it.
    const period: ExportPeriod =
      periodKind === "YEAR" ? { kind: "YEAR", year } : { kind: "MONTH", year, month };
    // One load covers the whole period, also for a year. The same period object sets the range,
    // the workbook and the file name, so the three can't disagree.
    const records = await props.load(scope, periodRange(period));
    const periodOptions = { ...options, period, onProgress };
    const workbook = await buildPeriodWorkbook(definition, records, periodOptions);
    return { name: `${filePrefix}_${periodStamp(period)}.xlsx`, workbook };
  });

  // The controls that change a choice go through here, so none of them skips excel.forget(), and a
  // finished file isn't kept beside choices it wasn't made from. The changes merge into the latest
  // state.
  function change(changes: Partial<Choices>) {
    setChoices((current) => ({ ...current, ...changes }));
    excel.forget();
  }

  // The fieldset is disabled while the file is being made, so the choices on screen stay those of
  // the running job. A definition with a snapshot shows a read-only text in place of the period
  // controls.
  return (
    <ModalShell
      id={id}
      title={`Exportar a Excel · ${definition.report}`}
      icon={Sheet}
      onClose={onClose}
      isBusy={excel.isMaking}
      footer={
        <>
          <ExcelFileStatus excel={excel} />
          {lacksChart && (
            <Notice variant="warning">Elige al menos un gráfico o cambia a “Solo tablas”.</Notice>
          )}
          <ActionButton
            label={excel.file?.isSaved ? "Cerrar" : "Cancelar"}
            variant="secondary"
            onClick={onClose}
            isBusy={excel.isMaking}
          />
          <ActionButton
            label={excel.isMaking ? "Generando…" : "Descargar Excel"}
            icon={Download}
            onClick={excel.make}
            disabled={lacksChart}
            isBusy={excel.isMaking}
          />
        </>
      }
    >
      <fieldset disabled={excel.isMaking} className={styles.choices}>
        {snapshot ? (
          <TextField label="Periodo" value={snapshotLabel} onChange={() => {}} readOnly />
        ) : (
          <>
            <SegmentedField
              label="Periodo"
              options={[
                { value: "MONTH", label: "Mes" },
                { value: "YEAR", label: "Año completo" },
              ]}
              value={periodKind}
              onChange={(periodKind) => change({ periodKind })}
            />
            <FieldGrid>
              {periodKind === "MONTH" && (
                <SelectField
                  label="Mes"
                  options={monthNames
                    .slice(0, lastMonth + 1)
                    .map((label, index) => ({ value: String(index), label }))}
                  value={String(month)}
                  onChange={(month) => change({ month: Number(month) })}
                />
              )}
              <SelectField
                label="Año"
                options={exportYears(openedAt).map((year) => {
                  // The selector works with strings; onChange turns the pick back into a number.
                  return { value: String(year), label: String(year) };
                })}
                value={String(year)}
                onChange={(year) => change({ year: Number(year) })}
                hint={periodKind === "YEAR" && "Hoja RESUMEN y una hoja por mes."}
              />
            </FieldGrid>
          </>
        )}
        {chartOptions.length > 0 && (
          <SegmentedField
            label="Contenido"
            options={[
              { value: "TABLES", label: "Solo tablas" },
              { value: "CHARTS", label: "Tablas con gráficos" },
            ]}
            value={content}
            onChange={(content) => change({ content })}
          />
        )}
        {content === "CHARTS" && (
          <ChartChoices
            options={chartOptions}
            chosen={choices.charts}
            onChange={(charts) => change({ charts })}
          />
        )}
        {canChooseAllStores && (
          <SegmentedField
            label="Tienda"
            options={[
              { value: "CURRENT", label: storeName },
              { value: "ALL", label: "Todas las tiendas" },
            ]}
            value={scope}
            onChange={(scope) => change({ scope })}
          />
        )}
      </fieldset>
    </ModalShell>
  );
}
