import { useLayoutEffect } from "react";

let activeLocks = 0;
let overflowBefore = "";

/** Keeps the page behind an overlay still. It moves again when the last of the open overlays lets go. */
export function useBodyScrollLock(active: boolean) {
  useLayoutEffect(() => {
    if (!active) return;
    lockBody();
    return releaseBody;
  }, [active]);
}

function lockBody() {
  if (activeLocks === 0) {
    overflowBefore = document.body.style.overflow;
    keepRoomOfScrollbar();
    document.body.style.overflow = "hidden";
  }
  activeLocks += 1;
}

function releaseBody() {
  activeLocks -= 1;
  if (activeLocks > 0) return;
  document.body.style.overflow = overflowBefore;
  document.documentElement.style.scrollbarGutter = "";
}

/** Without it the page jumps to the right by the width of the scrollbar that goes away. */
function keepRoomOfScrollbar() {
  const page = document.documentElement;
  if (window.innerWidth > page.clientWidth) page.style.scrollbarGutter = "stable";
}
