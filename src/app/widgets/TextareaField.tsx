import type { ComponentProps } from "react";
import { classNames } from "./classNames";
import { Field, type FieldTexts } from "./Field";
import styles from "./TextareaField.module.css";
import inputStyles from "./TextField.module.css";

interface TextareaFieldProps
  extends FieldTexts,
    Omit<ComponentProps<"textarea">, "value" | "onChange" | "id"> {
  value: string;
  onChange: (value: string) => void;
}

export function TextareaField(props: TextareaFieldProps) {
  const { label, isLabelHidden, isOptional, hint, error, onChange, ...textarea } = props;
  return (
    <Field {...{ label, isLabelHidden, isOptional, hint, error }}>
      {(wiring) => (
        <textarea
          rows={3}
          {...textarea}
          {...wiring}
          className={classNames(inputStyles.input, styles.textarea)}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </Field>
  );
}
