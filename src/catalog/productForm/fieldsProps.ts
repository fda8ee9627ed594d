import type { FormSubject, ProductForm, ProductFormErrors } from "./productFormRules";

/** Changes some fields. What depends on the others gets them as they are by then. */
export type ChangeForm = (
  changes: Partial<ProductForm> | ((current: ProductForm) => Partial<ProductForm>),
) => void;

/** What every part of the form works on. */
export interface FieldsProps {
  form: ProductForm;
  subject: FormSubject;
  errors: ProductFormErrors;
  onChange: ChangeForm;
}

type TextName = Exclude<
  keyof ProductForm,
  "isProducedInHouse" | "unit" | "saleMode" | "allowsParts" | "packagings" | "photoSizeKb"
>;

/** What ties a text field to the form. */
export const textField = ({ form, errors, onChange }: FieldsProps, name: TextName) => ({
  value: form[name],
  onChange: (text: string) => onChange({ [name]: text }),
  error: errors[name],
});
