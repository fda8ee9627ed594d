import { useState } from "react";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { NameProposal } from "../NameProposal";
import { nameKey } from "../nameRules";
import { brandFromProductName, existingBrandVariant } from "./brandRules";

interface BrandSelectFieldProps {
  value: string;
  onChange: (brand: string) => void;
  /** The brands of the store, as `distinctBrands` gives them. */
  brands: readonly string[];
  /** A brand that it names is proposed while none is chosen. */
  productName?: string | undefined;
  emptyLabel?: string | undefined;
  /** Whether a new one is being typed: until it has a letter, its text is that of no brand. */
  onTypingChange?: ((isTyping: boolean) => void) | undefined;
}

const newBrandOption = "__nueva__";

/** One of the store's brands, or a new one. */
export function BrandSelectField(props: BrandSelectFieldProps) {
  const { value, onChange, brands, productName = "", emptyLabel = "Sin marca" } = props;
  const [isTyping, setIsTyping] = useState(false);
  const isNew = isTyping || (value.trim() !== "" && !brands.includes(value));
  const variant = isNew ? existingBrandVariant(value, brands) : undefined;
  const named = nameKey(value) ? undefined : brandFromProductName(productName, brands);

  function choose(option: string) {
    setIsTyping(option === newBrandOption);
    props.onTypingChange?.(option === newBrandOption);
    onChange(option === newBrandOption ? "" : option);
  }

  return (
    <>
      <SelectField
        label="Marca"
        options={[
          { value: "", label: emptyLabel },
          ...brands.map((brand) => ({ value: brand, label: brand })),
          { value: newBrandOption, label: "Nueva marca..." },
        ]}
        value={isNew ? newBrandOption : value}
        onChange={choose}
      />
      {isNew && (
        <TextField
          label="Nombre de la marca nueva"
          isLabelHidden
          maxLength={60}
          placeholder="Gloria, Pavco, Coca-Cola"
          value={value}
          onChange={(text) => {
            setIsTyping(true); // the field stays, also while the text is that of a listed brand
            onChange(text);
          }}
        />
      )}
      {variant && (
        <NameProposal name={variant} onUse={choose}>
          Ya existe la marca "{variant}".
        </NameProposal>
      )}
      {named && (
        <NameProposal name={named} onUse={choose}>
          Por el nombre parece {named}.
        </NameProposal>
      )}
    </>
  );
}
