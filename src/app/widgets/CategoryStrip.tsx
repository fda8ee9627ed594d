import { ChevronLeft, ChevronRight } from "lucide-react";
import { useLayoutEffect, useRef, useState } from "react";
import styles from "./CategoryStrip.module.css";
import { FilterChip } from "./FilterChip";
import { IconButton } from "./IconButton";

interface CategoryStripProps {
  categories: readonly string[];
  selectedCategory: string;
  onSelectCategory: (category: string) => void;
}

const stepPx = 220;
/** Less than this of a chip doesn't count as hidden. */
const tolerancePx = 4;

/** One row of chips. Where they don't fit, two buttons behind them move the row. */
export function CategoryStrip(props: CategoryStripProps) {
  const { categories, selectedCategory, onSelectCategory } = props;
  const row = useRef<HTMLDivElement>(null);
  const [canScrollLeft, setCanScrollLeft] = useState(false);
  const [canScrollRight, setCanScrollRight] = useState(false);

  function measure() {
    if (!row.current) return;
    const { scrollLeft, scrollWidth, clientWidth } = row.current;
    setCanScrollLeft(scrollLeft > tolerancePx);
    setCanScrollRight(scrollWidth - clientWidth - scrollLeft > tolerancePx);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: other categories make the row longer or shorter
  useLayoutEffect(() => {
    measure();
    const observer = new ResizeObserver(measure);
    if (row.current) observer.observe(row.current);
    return () => observer.disconnect();
  }, [categories]);

  const scroll = (left: number) => row.current?.scrollBy({ left });
  const fits = !canScrollLeft && !canScrollRight;

  return (
    <div className={styles.strip}>
      <div ref={row} className={styles.row} onScroll={measure}>
        {categories.map((category) => (
          <FilterChip
            key={category}
            label={category}
            isActive={category === selectedCategory}
            onClick={() => onSelectCategory(category)}
          />
        ))}
      </div>
      <IconButton
        icon={ChevronLeft}
        label="Desplazar categorías hacia la izquierda"
        className={styles.move}
        hidden={fits}
        disabled={!canScrollLeft}
        onClick={() => scroll(-stepPx)}
      />
      <IconButton
        icon={ChevronRight}
        label="Desplazar categorías hacia la derecha"
        className={styles.move}
        hidden={fits}
        disabled={!canScrollRight}
        onClick={() => scroll(stepPx)}
      />
    </div>
  );
}
