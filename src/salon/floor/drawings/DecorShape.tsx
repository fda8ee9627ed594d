/*
 * Draws one piece of decor as an SVG group: its outline, then the marks of its kind, then a
 * caption. The group carries the rotation, so everything inside is placed as if the piece lay
 * unturned. A caption is an icon, a text or both; it is left out when there are no words for it or
 * the piece is too low, and shrinks to the icon when the words don't fit beside it.
 */
import { Banknote, ChefHat, Toilet } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import type { IconComponent } from "#app/widgets/icon";
import type { DecorKind, FloorDecor } from "#core/db/records/salon";
import { decorLabel, hasDecorText, isFloorArea } from "../floorPlanRules";
import { DecorMarks } from "./DecorMarks";
import styles from "./DecorShape.module.css";
import { placeOf, turned } from "./planPlaceRules";

const icons: Partial<Record<DecorKind, IconComponent>> = {
  CASHIER: Banknote,
  KITCHEN: ChefHat,
  WC: Toilet,
};
/**
 * These get no caption, whatever text is stored with them.
 */
const unlabelled: readonly DecorKind[] = ["WALL", "WINDOW", "COLUMN", "PLANT"];
const iconSize = 14;
const iconGap = 4;
/**
 * An assumed width for each letter, as the text isn't measured. A larger caption font needs a
 * larger number here.
 */
const letterWidth = 6.5;
/** A caption in a lower piece would stand on its edges. */
const minCaptionHeight = 24;

type DrawnDecor = Pick<FloorDecor, "kind" | "x" | "y" | "w" | "h" | "rotation" | "text">;

/** Walls, doors and plants on a floor plan. */
export function DecorShape({ piece }: { piece: DrawnDecor }) {
  const { kind } = piece;
  const place = placeOf(piece);
  const { x, y, width, height } = place;
  const look = classNames(styles.shape, styles[kind]);
  const isOval = kind === "COLUMN" || kind === "PLANT";
  const hasCorners = kind === "ZONE" || kind === "LABEL";
  return (
    <g transform={turned(piece)}>
      {isOval ? (
        <ellipse
          cx={x + width / 2}
          cy={y + height / 2}
          rx={width / 2}
          ry={height / 2}
          className={look}
        />
      ) : (
        <rect {...place} rx={hasCorners ? 0 : 3} className={look} />
      )}
      <DecorMarks kind={kind} place={place} />
      <DecorCaption piece={piece} />
    </g>
  );
}

/**
 * Kinds that take no text carry the label of their kind. The others show their text; where it is
 * empty, floor areas except ZONE fall back to the label and the rest stay bare.
 */
function captionOf({ kind, text }: DrawnDecor): string {
  if (unlabelled.includes(kind)) return "";
  if (!hasDecorText(kind)) return decorLabel(kind);
  return text || (isFloorArea(kind) && kind !== "ZONE" ? decorLabel(kind) : "");
}

function DecorCaption({ piece }: { piece: DrawnDecor }) {
  const caption = captionOf(piece);
  const { x, y, width, height } = placeOf(piece);
  // This is the height before turning, which is right because the caption turns along with the
  // piece.
  if (!caption || height < minCaptionHeight) return null;

  const Icon = icons[piece.kind];
  const textWidth = letterWidth * caption.length;
  // Without an icon the text is drawn however wide it is. With one, 7 letters need 14 + 4 + 45.5 =
  // 63.5: that fits a piece 96 wide, but not one of 64, where the icon stands alone.
  const hasText = !Icon || iconSize + iconGap + textWidth <= width - 4;
  const [middleX, middleY] = [x + width / 2, y + height / 2];
  // Icon, gap and text are centred as one block, and the icon begins at the left edge of it.
  const iconX = hasText ? middleX - (iconSize + iconGap + textWidth) / 2 : middleX - iconSize / 2;
  return (
    <>
      {Icon && (
        <g transform={`translate(${iconX} ${middleY - iconSize / 2})`} className={styles.icon}>
          <Icon size={iconSize} />
        </g>
      )}
      {hasText && (
        <text
          x={Icon ? middleX + (iconSize + iconGap) / 2 : middleX}
          y={middleY}
          className={classNames(styles.caption, piece.kind === "TV" && styles.onDark)}
        >
          {caption}
        </text>
      )}
    </>
  );
}
