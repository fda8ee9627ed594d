import { useState } from "react";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { CategoryProposal } from "#catalog/categories/CategoryProposal";
import { includesCategory } from "#catalog/categories/categoryRules";

interface DishCategoryFieldProps {
  value: string;
  categories: readonly string[];
  onChange: (category: string) => void;
}

/** Stands for typing one; never stored. */
const newCategory = "__nueva__";

/** One of the menu's categories, or a new one. */
export function DishCategoryField({ value, categories, onChange }: DishCategoryFieldProps) {
  const [isTyping, setIsTyping] = useState(value.trim() !== "" && !categories.includes(value));
  const isListed = includesCategory(categories, value);

  function choose(category: string) {
    setIsTyping(category === newCategory);
    onChange(category === newCategory ? "" : category);
  }

  return (
    <>
      <SelectField
        label="Categoría"
        options={[
          ...(isListed || isTyping ? [] : [{ value, label: value || "Elige una categoría" }]),
          ...categories.map((category) => ({ value: category, label: category })),
          { value: newCategory, label: "Nueva categoría..." },
        ]}
        value={isTyping ? newCategory : value}
        onChange={choose}
      />
      {isTyping && (
        <TextField
          label="Nombre de la categoría nueva"
          maxLength={40}
          placeholder="Ceviches, Parrillas, Jugos"
          autoFocus
          value={value}
          onChange={onChange}
        />
      )}
      {isTyping && <CategoryProposal typed={value} categories={categories} onUse={choose} />}
    </>
  );
}
