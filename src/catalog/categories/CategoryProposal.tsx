import { NameProposal } from "../NameProposal";
import { existingCategoryVariant } from "./categoryRules";

interface CategoryProposalProps {
  typed: string;
  categories: readonly string[];
  onUse: (category: string) => void;
}

/** Warns whoever is about to write a category of the store in another way. */
export function CategoryProposal({ typed, categories, onUse }: CategoryProposalProps) {
  const variant = existingCategoryVariant(typed, categories);
  return (
    variant && (
      <NameProposal name={variant} onUse={onUse}>
        {`Ya existe la categoría "${variant}".`}
      </NameProposal>
    )
  );
}
