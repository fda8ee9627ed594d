import { Search, X } from "lucide-react";
import { type ComponentProps, useRef } from "react";
import { classNames } from "./classNames";
import styles from "./SearchInput.module.css";

interface SearchInputProps
  extends Omit<ComponentProps<"input">, "value" | "onChange" | "ref" | "type"> {
  value: string;
  onChange: (value: string) => void;
  /** Called after the field was emptied with its button. */
  onClear?: (() => void) | undefined;
  clearLabel?: string | undefined;
}

export function SearchInput(props: SearchInputProps) {
  const { value, onChange, placeholder = "Buscar...", className, ...others } = props;
  const { onClear, clearLabel = "Limpiar busqueda", ...rest } = others;
  const field = useRef<HTMLInputElement>(null);

  function clear() {
    onChange("");
    onClear?.();
    field.current?.focus();
  }

  return (
    <div className={classNames(styles.frame, className)}>
      <Search size={20} className={styles.icon} />
      <input
        aria-label={placeholder}
        autoComplete="off"
        size={30}
        {...rest}
        ref={field}
        type="search"
        value={value}
        onChange={(event) => onChange(event.target.value)}
        placeholder={placeholder}
        className={styles.input}
      />
      {value !== "" && (
        <button type="button" title={clearLabel} className={styles.clear} onClick={clear}>
          <X size={18} />
        </button>
      )}
    </div>
  );
}
