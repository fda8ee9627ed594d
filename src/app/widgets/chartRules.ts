/** How long a bar is, in percent of the longest one. What isn't nothing stays visible. */
export const barPercent = (value: number, longest: number, least: number): number =>
  value > 0 && longest > 0 ? Math.min(100, Math.max(least, (value / longest) * 100)) : 0;

/** Round values for the lines behind a chart, from 0 to at least the highest value. */
export function chartTicks(highest: number): number[] {
  if (!(highest > 0)) return [0];
  const magnitude = 10 ** Math.floor(Math.log10(highest / 4));
  const steps = [1, 2, 2.5, 5, 10].map((factor) => factor * magnitude);
  const step = steps.find((candidate) => candidate * 4 >= highest) ?? highest;
  return Array.from({ length: Math.ceil(highest / step) + 1 }, (_, index) => index * step);
}

export interface Spot {
  readonly x: number;
  readonly y: number;
}

/** An SVG path through all spots, from left to right, that never swings above or below them. */
export function smoothPath(spots: readonly Spot[]): string {
  const slopes = spots.map((spot, index) => slopeAt(spots[index - 1], spot, spots[index + 1]));
  return spots
    .map((spot, index) => {
      const before = spots[index - 1];
      if (!before) return `M${spot.x},${spot.y}`;
      const third = (spot.x - before.x) / 3;
      const leaving = before.y + third * (slopes[index - 1] ?? 0);
      const arriving = spot.y - third * (slopes[index] ?? 0);
      return `C${before.x + third},${leaving} ${spot.x - third},${arriving} ${spot.x},${spot.y}`;
    })
    .join("");
}

/** Flat at both ends, and at every peak and valley. */
function slopeAt(before: Spot | undefined, spot: Spot, after: Spot | undefined): number {
  if (!before || !after) return 0;
  const arriving = (spot.y - before.y) / (spot.x - before.x);
  const leaving = (after.y - spot.y) / (after.x - spot.x);
  if (arriving * leaving <= 0) return 0;
  return (2 * arriving * leaving) / (arriving + leaving);
}
