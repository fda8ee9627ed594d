import { Search, X } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { classNames } from "./classNames";
import styles from "./PhoneSearchField.module.css";
import searchStyles from "./SearchInput.module.css";

interface PhoneSearchFieldProps {
  value: string;
  onChange: (value: string) => void;
  label: string;
  placeholder?: string | undefined;
  /** A button beside it. */
  action?: ReactNode;
}

/** Stays at the top of the list it searches. */
export function PhoneSearchField(props: PhoneSearchFieldProps) {
  const { value, onChange, label, placeholder = label } = props;
  const field = useRef<HTMLInputElement>(null);

  function clear() {
    onChange("");
    field.current?.focus();
  }

  return (
    <div data-sticks className={styles.bar}>
      <div className={searchStyles.frame}>
        <Search size={20} className={searchStyles.icon} />
        <input
          ref={field}
          type="search"
          inputMode="search"
          enterKeyHint="search"
          autoComplete="off"
          value={value}
          onChange={(event) => onChange(event.target.value)}
          onKeyDown={(event) => {
            if (event.key !== "Enter") return;
            event.preventDefault(); // it sends no form
            event.currentTarget.blur();
          }}
          placeholder={placeholder}
          aria-label={label}
          className={classNames(searchStyles.input, styles.input)}
        />
        {value !== "" && (
          <button
            type="button"
            aria-label="Borrar busqueda"
            className={classNames(searchStyles.clear, styles.clear)}
            onClick={clear}
          >
            <X size={20} />
          </button>
        )}
      </div>
      {props.action}
    </div>
  );
}
