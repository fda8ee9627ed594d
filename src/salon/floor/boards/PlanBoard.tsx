import type { CSSProperties } from "react";
import { classNames } from "#app/widgets/classNames";
import { formatMoney } from "#core/db/money/cents";
import type { FloorDecor } from "#core/db/records/salon";
import { DecorShape } from "../drawings/DecorShape";
import { PlanTableShape } from "../drawings/PlanTable";
import { placeOf, planPixelsPerUnit, usedRegion } from "../drawings/planPlaceRules";
import colors from "../drawings/tableColors.module.css";
import { zonesFirst } from "../floorPlanRules";
import { joinLines } from "../tableJoinRules";
import { tableSpokenLabel } from "../tableTextRules";
import { elapsedClock, isSlowTable, type TableView } from "../tableViewRules";
import type { BoardProps } from "./GridBoard";
import { KitchenMarks } from "./KitchenMarks";
import styles from "./PlanBoard.module.css";

/** The tables of an area where they stand. */
export function PlanBoard(props: BoardProps & { readonly decor: readonly FloorDecor[] }) {
  const { views, decor, look, selected, menu, onTap } = props;
  const region = usedRegion([...views.map(({ table }) => table), ...decor]);
  const { x, y, width, height } = placeOf(region);

  /** In parts of the plan, so that it follows its size. */
  const percent = (value: number, start: number, length: number) =>
    `${((value - start) * 100) / length}%`;
  const overTable = ({ table }: TableView): CSSProperties => ({
    left: percent(table.x, region.x, region.w),
    top: percent(table.y, region.y, region.h),
    width: percent(table.w, 0, region.w),
    height: percent(table.h, 0, region.h),
  });

  return (
    <section aria-label="Plano del salón" className={styles.frame}>
      <div
        className={styles.plan}
        style={
          { "--plan-width": `${width}px`, aspectRatio: `${width} / ${height}` } as CSSProperties
        }
      >
        <svg aria-hidden="true" viewBox={`${x} ${y} ${width} ${height}`} className={styles.drawing}>
          {zonesFirst(decor).map((piece) => (
            <DecorShape key={piece.id} piece={piece} />
          ))}
          {joinLines(views.map(({ table }) => table)).map(([from, to]) => (
            <line
              key={`${from.id} ${to.id}`}
              x1={(from.x + from.w / 2) * planPixelsPerUnit}
              y1={(from.y + from.h / 2) * planPixelsPerUnit}
              x2={(to.x + to.w / 2) * planPixelsPerUnit}
              y2={(to.y + to.h / 2) * planPixelsPerUnit}
              className={styles.join}
            />
          ))}
          {views.map((view) => (
            <PlanTableShape
              key={view.table.id}
              view={view}
              isSelected={view.table.id === selected?.table.id}
            />
          ))}
        </svg>
        {views.map((view) => (
          <div key={view.table.id} className={styles.place} style={overTable(view)}>
            <button
              type="button"
              aria-label={tableSpokenLabel(view, look)}
              aria-pressed={view.table.id === selected?.table.id}
              className={classNames(colors[view.status], styles.table)}
              onClick={() => onTap(view.table.id)}
            >
              <strong className={styles.number}>{view.table.number}</strong>
              {view.balanceCents !== undefined && <span>{formatMoney(view.balanceCents)}</span>}
              {view.openedAt && (
                <span className={classNames(isSlowTable(view, look.now) && styles.slow)}>
                  {elapsedClock(view.openedAt, look.now)}
                </span>
              )}
              <KitchenMarks view={view} />
            </button>
            {view.table.id === selected?.table.id && menu}
          </div>
        ))}
      </div>
    </section>
  );
}
