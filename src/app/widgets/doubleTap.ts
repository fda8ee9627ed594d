const longestPauseMs = 400;
const fingerPx = 24;

let latest: MouseEvent | null = null;
let previous: MouseEvent | null = null;
let uncoveredAt = 0;

window.addEventListener(
  "click",
  (click) => {
    previous = latest;
    latest = click.detail === 0 ? null : click; // made by a key, it is no tap
    if (!isDoubleTapFromBefore(uncoveredAt)) return;
    click.preventDefault();
    click.stopImmediatePropagation();
  },
  true,
);

/**
 * An overlay has just gone, or a page of a wizard: the second half of the double tap that closed it reaches nothing that
 * lay beneath, or came next.
 */
export function guardWhatLayBeneath(): void {
  uncoveredAt = performance.now();
}

/**
 * Whether the click that is being handled is the second half of a double tap that began before the given time: what
 * opened in between wasn't there yet when the finger came down. Not every touch screen counts taps as a mouse does.
 */
export function isDoubleTapFromBefore(time: number): boolean {
  if (!latest || !previous || previous.timeStamp > time) return false;
  if (latest.detail > 1) return true;
  const distance = Math.hypot(latest.clientX - previous.clientX, latest.clientY - previous.clientY);
  return latest.timeStamp - previous.timeStamp < longestPauseMs && distance < fingerPx;
}
