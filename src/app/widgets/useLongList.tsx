import { useEffect, useEffectEvent, useRef, useState } from "react";

const firstLength = 40;
const pieceLength = 120;

/**
 * Draws a long list piece by piece while the person scrolls down, so that thousands of records open as fast as
 * ten. `listKey` says what is listed: another search starts at the top again, reloaded records don't.
 */
export function useLongList<Item>(
  items: readonly Item[],
  listKey: string,
  /** What the items are: entries of a list, rows of a table, or options to choose from. */
  element: ItemElement = "li",
) {
  const [drawn, setDrawn] = useState({ listKey, count: firstLength });
  const count = drawn.listKey === listKey ? drawn.count : firstLength;
  const drawMore = () => setDrawn({ listKey, count: count + pieceLength });

  return {
    visibleItems: items.slice(0, count),
    /** Belongs behind the last item. */
    end: count < items.length && (
      <ListEnd key={`${count} ${listKey}`} element={element} onNear={drawMore} />
    ),
  };
}

type ItemElement = "li" | "tr" | "div";

function ListEnd({ element: Element, onNear }: { element: ItemElement; onNear: () => void }) {
  const marker = useRef<HTMLLIElement & HTMLTableRowElement & HTMLDivElement>(null);
  const tellNear = useEffectEvent(onNear);

  useEffect(() => {
    if (!marker.current) return;
    // Older web views don't know the margin: there the next piece comes when the end is seen.
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && tellNear(), {
      scrollMargin: "1000px",
    });
    observer.observe(marker.current);
    return () => observer.disconnect();
  }, []);

  return <Element ref={marker} aria-hidden />;
}
