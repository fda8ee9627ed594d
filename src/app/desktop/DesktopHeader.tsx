/*
 * Draws the header of the desktop home and the module search that is placed in it. The two are
 * separate, so that the search can also be used where this header isn't shown. The search holds no
 * text of its own: the value comes from the parent and each change goes back to it.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { useSession } from "#app/session";
import { storeDisplayName } from "#app/widgets/displayNameRules";
import { SearchInput } from "#app/widgets/SearchInput";
import styles from "./DesktopHeader.module.css";

interface DesktopHeaderProps {
  /** The part of the workspace that is shown; none: all of it. */
  area?: string | undefined;
  /** The state of the connection and what needs an answer. */
  status: ReactNode;
  /** The search. */
  children: ReactNode;
}

/**
 * With an area the place reads "/ Tributación y Reportes", for instance. Without one it names the
 * store, or "Tienda" as the fallback.
 */
export function DesktopHeader({ area, status, children }: DesktopHeaderProps) {
  const { store } = useSession();
  return (
    <header className={styles.header}>
      <p className={styles.place}>
        <strong>Área administrativa</strong>
        <span>{area ? `/ ${area}` : `· ${storeDisplayName(store, "Tienda")}`}</span>
      </p>
      {status}
      {children}
    </header>
  );
}

interface ModuleSearchProps {
  value: string;
  onChange: (text: string) => void;
  /** Enter was pressed after something was typed. */
  onEnter: () => void;
}

export function ModuleSearch({ value, onChange, onEnter }: ModuleSearchProps) {
  // The ref sits on the wrapper, and the input is looked up inside it when the shortcut is
  // pressed.
  const search = useRef<HTMLDivElement>(null);

  useEffect(() => {
    function focusSearch(event: KeyboardEvent) {
      // Lower-casing lets the shortcut work with Caps Lock on, when the key arrives as "K".
      if (!(event.ctrlKey || event.metaKey) || event.key.toLowerCase() !== "k") return;
      // Keeps the browser from using Ctrl+K for itself.
      event.preventDefault();
      search.current?.querySelector("input")?.focus();
    }
    window.addEventListener("keydown", focusSearch);
    // Removes the same function that was added, so no listener outlives the search.
    return () => window.removeEventListener("keydown", focusSearch);
  }, []);

  return (
    <div ref={search} className={styles.search}>
      <SearchInput
        value={value}
        onChange={onChange}
        placeholder="Buscar módulo..."
        onKeyDown={(event) => {
          if (event.key === "Escape") event.currentTarget.blur();
          // Blank text is ignored. It would match every module, and Enter would then open the
          // first allowed one.
          if (event.key === "Enter" && value.trim() !== "") onEnter();
        }}
      />
      {value === "" && <kbd>Ctrl + K</kbd>}
    </div>
  );
}
