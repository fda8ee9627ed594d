import { Eye, EyeOff } from "lucide-react";
import {
  type ComponentProps,
  type CSSProperties,
  type MouseEvent,
  type ReactNode,
  useState,
} from "react";
import { commaQuantityError, typedAmountError, withoutCurrency } from "#core/db/money/soles";
import { Field, type FieldTexts } from "./Field";
import { IconButton } from "./IconButton";
import styles from "./TextField.module.css";

type InputProps = Omit<ComponentProps<"input">, "value" | "onChange" | "id" | "prefix">;

export interface TextFieldProps extends FieldTexts, InputProps {
  /** Without it the field keeps its own text, and its `name` gives it to the form. */
  value?: string;
  onChange?: (value: string) => void;
}

export function TextField(props: TextFieldProps) {
  return <InputField {...props} />;
}

interface MoneyFieldProps extends TextFieldProps {
  currency?: string;
  /** For a field whose label names it. */
  isCurrencyHidden?: boolean;
  /** Its form reads "3,805" or "30,000" as it is meant. */
  takesComma?: boolean;
}

/**
 * An amount as typed, or pasted with its currency; `parseAmountInput` of the money kernel reads it. It says itself that
 * "1,200" and letters aren't read.
 */
export function MoneyField(props: MoneyFieldProps) {
  const { currency = "S/", isCurrencyHidden, takesComma, ...field } = props;
  const error = (!takesComma && typedAmountError(props.value ?? "")) || props.error;
  return (
    <InputField
      inputMode="decimal"
      {...field}
      error={error}
      before={isCurrencyHidden ? undefined : currency}
      onChange={(text) => props.onChange?.(withoutCurrency(text, currency))}
    />
  );
}

interface NumberFieldProps extends TextFieldProps {
  /** What it counts, shown behind the number. */
  unit?: string | undefined;
  /** What it counts, where its label says so. */
  countedIn?: string | undefined;
}

/** A number as typed; `parseQuantityInput` of the money kernel reads it. It says itself that "1,000" isn't read. */
export function NumberField({ unit, countedIn = unit, ...props }: NumberFieldProps) {
  const error = commaQuantityError(props.value ?? "", countedIn) ?? props.error;
  return <InputField inputMode="decimal" {...props} error={error} after={unit} isNumber />;
}

export function PasswordField(props: Omit<TextFieldProps, "type">) {
  const [isShown, setIsShown] = useState(false);
  return (
    <InputField
      autoComplete="current-password"
      {...props}
      type={isShown ? "text" : "password"}
      button={
        <IconButton
          icon={isShown ? EyeOff : Eye}
          label={isShown ? "Ocultar contraseña" : "Mostrar contraseña"}
          onClick={() => setIsShown(!isShown)}
          disabled={props.disabled}
        />
      }
    />
  );
}

interface InputFieldProps extends TextFieldProps {
  /** Short texts inside the frame, before and after what is typed. */
  before?: string | undefined;
  after?: string | undefined;
  button?: ReactNode;
  /** What is typed takes the place of the number that stands there. */
  isNumber?: boolean;
}

function InputField(props: InputFieldProps) {
  const { label, isLabelHidden, isOptional, hint, error, ...rest } = props;
  const { onChange, onFocus, before, after, button, ...others } = rest;
  const { isNumber = others.inputMode === "decimal", ...input } = others;
  const room = { "--before": before?.length ?? 0, "--after": after?.length ?? 0 } as CSSProperties;
  return (
    <Field {...{ label, isLabelHidden, isOptional, hint, error }}>
      {(wiring) => (
        <div className={styles.frame} style={room}>
          {before && <span className={styles.before}>{before}</span>}
          <input
            // A till is shared: nobody sees what the last one typed.
            autoComplete="off"
            onMouseDown={isNumber ? keepSelected : undefined}
            {...input}
            {...wiring}
            className={styles.input}
            data-before={before && true}
            data-after={(after && "text") ?? (button && "button")}
            onChange={(event) => onChange?.(event.target.value)}
            onFocus={(event) => {
              if (isNumber) event.currentTarget.select();
              onFocus?.(event);
            }}
          />
          {after && <span className={styles.after}>{after}</span>}
          {button && <span className={styles.button}>{button}</span>}
        </div>
      )}
    </Field>
  );
}

let pressedLast: HTMLInputElement | undefined;

/**
 * Where a press ends, browsers put the cursor among the digits. The first one leaves them selected, also where the field
 * had the focus already, as in a dialog that just opened: whoever presses again wants the cursor.
 */
function keepSelected({ currentTarget: field }: MouseEvent<HTMLInputElement>) {
  const isWhole = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  const isFirst = field !== document.activeElement || (isWhole && field !== pressedLast);
  pressedLast = field;
  if (!isFirst) return;

  const endPress = (event: Event) => {
    event.preventDefault();
    if (field.selectionStart === field.selectionEnd) field.select();
  };
  window.addEventListener("mouseup", endPress, { once: true });
}
