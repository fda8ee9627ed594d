import { Search, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { classNames } from "#app/widgets/classNames";
import searchStyles from "#app/widgets/SearchInput.module.css";
import { pauseMs } from "../keyboard/tillKeys";
import styles from "./PosSearchField.module.css";

interface PosSearchFieldProps {
  onSearch: (text: string) => void;
  /** Enter: picks what the text names. False when that isn't clear; the text then stays. */
  onPick: (text: string) => boolean;
}

export function PosSearchField({ onSearch, onPick }: PosSearchFieldProps) {
  const [text, setText] = useState("");
  const field = useRef<HTMLInputElement>(null);
  const search = useEffectEvent(onSearch);

  useEffect(() => {
    const timer = setTimeout(() => search(text), pauseMs); // a reader's codes must not move the list
    return () => clearTimeout(timer);
  }, [text]);

  function handleKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key !== "Enter" || !onPick(text)) return;
    event.preventDefault();
    setText("");
    event.currentTarget.blur(); // the digits that follow are how many of it
  }

  function clear() {
    setText("");
    field.current?.focus();
  }

  return (
    <div className={classNames(searchStyles.frame, styles.frame)}>
      <Search size={20} className={searchStyles.icon} />
      <input
        ref={field}
        type="search"
        data-role="pos-search"
        aria-keyshortcuts="F2"
        autoComplete="off"
        placeholder="Buscar por nombre o código..."
        aria-label="Buscar por nombre o código"
        className={classNames(searchStyles.input, styles.input)}
        value={text}
        onFocus={(event) => event.currentTarget.select()} // what is typed now replaces the last search
        onChange={(event) => setText(event.target.value)}
        onKeyDown={handleKeyDown}
      />
      {text !== "" && (
        <button
          type="button"
          title="Limpiar búsqueda"
          className={classNames(searchStyles.clear, styles.clear)}
          onClick={clear}
        >
          <X size={20} />
        </button>
      )}
    </div>
  );
}
