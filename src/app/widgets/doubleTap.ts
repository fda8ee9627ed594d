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

/** The layer where Enter was pressed first, while it is pressed again and again and nothing else is. */
let entered: { readonly layer: Element | null; readonly at: number } | null = null;

/** Enter pressed once more, to be sure, does nothing in what has opened since, or lay beneath what has gone. */
window.addEventListener(
  "keydown",
  (press) => {
    if (press.key !== "Enter") return forgetEnter();
    const { timeStamp: at } = press;
    const layer = document.activeElement?.closest("dialog") ?? null;
    const first = entered && at - entered.at < longestPauseMs ? entered.layer : layer;
    entered = { layer: first, at };
    if (first !== layer) press.preventDefault();
  },
  true,
);

function forgetEnter() {
  entered = null;
}
for (const type of ["input", "pointerdown"]) {
  window.addEventListener(type, forgetEnter, true);
}

/**
 * An overlay has just gone, a page of a wizard, or a line of a list: the second half of the double tap that closed it
 * reaches nothing that lay beneath, or came next.
 */
export function guardWhatLayBeneath(): void {
  uncoveredAt = performance.now();
}

/**
 * Whether the click that is being handled is the second half of a double tap that began before the given time: what
 * opened in between wasn't there yet when the finger came down. Not every touch screen counts taps as a mouse does.
 */
export function isDoubleTapFromBefore(time: number, pauseMs = longestPauseMs): boolean {
  if (!latest || !previous || previous.timeStamp > time) return false;
  if (latest.detail > 1) return true;
  const distance = Math.hypot(latest.clientX - previous.clientX, latest.clientY - previous.clientY);
  return latest.timeStamp - previous.timeStamp < pauseMs && distance < fingerPx;
}
