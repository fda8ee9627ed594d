/*
 * Shows an unlock pattern as numbered dots joined by a line and, when onChange is given, lets it
 * be drawn. A drag and a press on a dot both end in add, which extends the pattern and reports it;
 * the parent owns the pattern and passes it back. During a drag the ref drawn runs ahead of that
 * prop, and its being null is what tells that no drag is under way.
 */
import { type PointerEvent, useRef, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import styles from "./PatternLock.module.css";
import { dotCentre, extendPattern, patternDotAt } from "./patternRules";

interface PatternLockProps {
  /**
   * The digits 1 to 9 in the order drawn, so that a digit's place in the text is its step; empty
   * when nothing is drawn.
   */
  pattern: string;
  /** Without it the pattern is only shown. */
  onChange?: ((pattern: string) => void) | undefined;
}

const dots = [1, 2, 3, 4, 5, 6, 7, 8, 9];
/** A drag begins more generously than it goes on: on its way to a dot the finger passes others. */
const startRadius = 0.45;
const dragRadius = 0.3;

/** The nine dots of a phone's lock, to draw over with a finger, the mouse or the keyboard. */
export function PatternLock({ pattern, onChange }: PatternLockProps) {
  /** While a drag is under way: several moves can come before the next render. */
  const drawn = useRef<string | null>(null);
  const [pointer, setPointer] = useState<{ x: number; y: number } | null>(null);
  const last = pattern.at(-1);

  function start(event: PointerEvent<HTMLDivElement>) {
    // A pattern that is only shown stops here, and as drawn stays null, move ignores it as well.
    if (!onChange) return;
    // A new drag continues the pattern that is there; only the delete button starts over.
    drawn.current = pattern;
    // Keeps the moves and the release coming to this area even when the finger slides out of it,
    // so that end still runs.
    event.currentTarget.setPointerCapture(event.pointerId);
    draw(event.currentTarget, event.nativeEvent, startRadius);
  }

  function move(event: PointerEvent<HTMLDivElement>) {
    if (drawn.current === null) return;
    // A quick finger leaves several points behind in one event.
    const points = event.nativeEvent.getCoalescedEvents?.() ?? [];
    // Taken from oldest to newest, with the event itself last, because the order in which dots are
    // met is the pattern.
    for (const point of [...points, event.nativeEvent]) {
      draw(event.currentTarget, point, dragRadius);
    }
    const { left, top, width } = event.currentTarget.getBoundingClientRect();
    // Into the units of the 3 by 3 drawing: 150 pixels from the left of an area 300 wide is 1.5.
    // Both axes are divided by the width, which holds for a square area.
    setPointer({
      x: ((event.clientX - left) / width) * 3,
      y: ((event.clientY - top) / width) * 3,
    });
  }

  function draw(area: HTMLElement, point: { clientX: number; clientY: number }, radius: number) {
    const { left, top, width } = area.getBoundingClientRect();
    const dot = patternDotAt(point.clientX - left, point.clientY - top, width, radius);
    // Dots count from 1, so a falsy result can only mean that none was met.
    if (dot) add(dot);
  }

  function add(dot: number) {
    const before = drawn.current ?? pattern;
    const extended = extendPattern(before, dot);
    // A dot already drawn adds nothing: meeting 2 again after "258" leaves the text as it was, and
    // the parent isn't told.
    if (extended === before) return;
    // Left null for a press by keyboard, or the next mere movement over the area would draw as if
    // it were a drag.
    if (drawn.current !== null) drawn.current = extended;
    onChange?.(extended);
  }

  function end() {
    drawn.current = null;
    setPointer(null);
  }

  return (
    <div className={styles.lock}>
      <div
        className={classNames(styles.area, onChange && styles.editable)}
        onPointerDown={start}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
      >
        <svg viewBox="0 0 3 3" aria-hidden="true" className={styles.lines}>
          <polyline points={[...pattern].map((dot) => pointOf(dotCentre(Number(dot)))).join(" ")} />
          {pointer && last && (
            <polyline
              className={styles.loose}
              points={`${pointOf(dotCentre(Number(last)))} ${pointOf(pointer)}`}
            />
          )}
        </svg>
        {dots.map((dot) => {
          // indexOf gives -1 for a dot not drawn, which makes 0 here. In "258" dot 5 is at index 1
          // and shows step 2.
          const step = pattern.indexOf(String(dot)) + 1;
          return (
            <button
              key={dot}
              type="button"
              disabled={!onChange}
              aria-label={step > 0 ? `Punto ${dot}, paso ${step}` : `Punto ${dot}`}
              className={classNames(styles.dot, step > 0 && styles.drawn)}
              onClick={() => add(dot)}
            >
              {step > 0 && step}
            </button>
          );
        })}
      </div>
      {onChange && (
        <ActionButton
          label="Borrar patrón"
          variant="secondary"
          size="sm"
          className={classNames(!pattern && styles.unneeded)}
          onClick={() => onChange("")}
        />
      )}
    </div>
  );
}

const pointOf = ({ x, y }: { x: number; y: number }): string => `${x},${y}`;
