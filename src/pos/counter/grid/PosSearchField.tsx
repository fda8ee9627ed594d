import { Search, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { classNames } from "#app/widgets/classNames";
import searchStyles from "#app/widgets/SearchInput.module.css";
import styles from "./PosSearchField.module.css";

interface PosSearchFieldProps {
  onSearch: (text: string) => void;
  /** Enter: picks what the text names. False when that isn't clear; the text then stays. */
  onPick: (text: string) => boolean;
}

/** Longer than a reader waits between two keys: its codes pass through here and must not move the list. */
const typingPauseMs = 80;

export function PosSearchField({ onSearch, onPick }: PosSearchFieldProps) {
  const [text, setText] = useState("");
  const field = useRef<HTMLInputElement>(null);
  const search = useEffectEvent(onSearch);

  useEffect(() => {
    const timer = setTimeout(() => search(text), typingPauseMs);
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
        autoComplete="off"
        placeholder="Buscar por nombre o código..."
        aria-label="Buscar por nombre o código"
        className={classNames(searchStyles.input, styles.input)}
        value={text}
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
