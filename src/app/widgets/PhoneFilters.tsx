import { SlidersHorizontal } from "lucide-react";
import { type ReactNode, useState } from "react";
import { BottomSheet } from "./BottomSheet";
import { CountBadge } from "./CountBadge";
import { IconButton } from "./IconButton";
import styles from "./PhoneFilters.module.css";
import { PhoneSearchField } from "./PhoneSearchField";

interface PhoneFiltersProps {
  searchHint: string;
  search: string;
  onSearch: (search: string) => void;
  /** How many filters hide a part of the list. */
  inUse: number;
  /** What stands behind the button. */
  children: ReactNode;
}

/** The list begins right below the search: figures and filters are behind a button. */
export function PhoneFilters({ searchHint, search, onSearch, inUse, children }: PhoneFiltersProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <PhoneSearchField
        label={searchHint}
        value={search}
        onChange={onSearch}
        action={
          <div className={styles.more}>
            <IconButton
              icon={SlidersHorizontal}
              label="Cifras y filtros"
              framed
              onClick={() => setIsOpen(true)}
            />
            <CountBadge count={inUse} />
          </div>
        }
      />
      <BottomSheet
        isOpen={isOpen}
        isShort
        label="Cifras y filtros"
        onClose={() => setIsOpen(false)}
      >
        <div className={styles.sheet}>{children}</div>
      </BottomSheet>
    </>
  );
}
