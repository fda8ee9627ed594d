import { ActionButton } from "./ActionButton";

interface SearchAllButtonProps {
  /** What somebody typed. */
  search: string;
  /** No filter hides a part of the list. */
  isWhole: boolean;
  onSearchAll: () => void;
}

/** For a search that found nothing: what is looked for may lie in another period. */
export const SearchAllButton = ({ search, isWhole, onSearchAll }: SearchAllButtonProps) =>
  search.trim() !== "" &&
  !isWhole && (
    <ActionButton label="Buscar en todo el historial" variant="secondary" onClick={onSearchAll} />
  );
