import { currentFormFactor } from "./formFactor";

/** What is found comes soon after each change; later the person may have scrolled by himself. */
const followingMs = 1000;
const gapPx = 8;

/**
 * On phones and tablets the keyboard takes half of the screen. The field in use stays in sight, and a search moves to
 * the top of what scrolls: what it finds stands below it.
 */
export function keepFieldInSight(): void {
  let followedUntil = 0;
  const follow = () => {
    followedUntil = performance.now() + followingMs;
    show();
  };
  const results = new ResizeObserver(() => {
    if (performance.now() < followedUntil) show();
  });

  document.addEventListener("focusin", ({ target }) => {
    results.disconnect();
    if (!isSearch(target) || currentFormFactor() === "DESKTOP") return;
    for (const part of scrollerOf(target)?.children ?? []) results.observe(part);
    requestAnimationFrame(follow); // the tap that brought the focus must still end on the field
  });
  document.addEventListener("focusout", () => results.disconnect());
  document.addEventListener("input", ({ target }) => {
    if (isSearch(target)) follow();
  });
  window.addEventListener("resize", follow);
}

function show(): void {
  const field = document.activeElement;
  if (!field?.matches("input, textarea, select") || currentFormFactor() === "DESKTOP") return;
  const scroller = isSearch(field) && scrollerOf(field);
  if (!scroller) {
    field.scrollIntoView({ block: "nearest" });
    return;
  }
  // One that sticks to the top may stand over what it finds: where it belongs, that begins below it.
  const stuck = field.closest<HTMLElement>("[data-sticks]");
  if (stuck) stuck.style.position = "static";
  const edge = scroller === document.documentElement ? 0 : topOf(scroller);
  scroller.scrollTop += topOf(dropDownOf(field) ?? field) - edge - gapPx;
  if (stuck) stuck.style.position = "";
}

const topOf = (element: Element): number => element.getBoundingClientRect().top;

const isSearch = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && (target.type === "search" || dropDownOf(target) !== null);

/** The label, the field and the list that hangs below them. */
const dropDownOf = (field: Element) => field.closest("[data-drops-down]");

/** The `ref` of a bar that stays at the end of what scrolls: the browser takes a field under it for a visible one. */
export function keepFieldsAbove(bar: HTMLElement | null) {
  const scroller = bar && scrollerOf(bar);
  if (!scroller) return;
  const size = new ResizeObserver(() => {
    scroller.style.scrollPaddingBottom = `${bar.offsetHeight}px`;
  });
  size.observe(bar);
  return () => {
    size.disconnect();
    scroller.style.scrollPaddingBottom = "";
  };
}

/** What scrolls around the element: in the end the page itself, but never the one behind a dialog. */
function scrollerOf(element: Element): HTMLElement | null {
  const parent = element.parentElement;
  if (!parent) return document.documentElement;
  if (parent instanceof HTMLDialogElement) return null;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}
