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
    follow();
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
  scroller.scrollTop += topOf(field) - topOf(scroller) - gapPx;
  if (stuck) stuck.style.position = "";
}

const topOf = (element: Element): number => element.getBoundingClientRect().top;

const isSearch = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === "search";

/** What scrolls around the element. */
export function scrollerOf(element: Element): HTMLElement | null {
  const parent = element.parentElement;
  if (!parent) return null;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}
