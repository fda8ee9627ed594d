import { LogOut, Search, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { KioskExitButton } from "#access/kiosk/KioskExitButton";
import { roleLabels } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { IconButton } from "#app/widgets/IconButton";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import type { ViewContext } from "../views/viewContext";
import styles from "./MoreScreen.module.css";
import { moreGroups, searchModules } from "./moreGroups";
import { type UsableApp, usableApps } from "./usableApps";

/** Every module that this person may open, on a phone. Charging isn't among them: no drawer stands beside a phone. */
export function MoreScreen({ context }: { context: ViewContext }) {
  const { user, store } = useSession();
  const { onNavigate, onLogout } = context;
  const [query, setQuery] = useState("");
  const [isSearching, setIsSearching] = useState(false);
  const search = useRef<HTMLDivElement>(null);
  const apps = usableApps(user, store).filter(
    ({ action, targetView }) => !action && targetView !== "POS" && targetView !== "SUPERADMIN",
  );

  useEffect(() => {
    if (isSearching) search.current?.querySelector("input")?.focus();
  }, [isSearching]);

  function toggleSearch() {
    setIsSearching(!isSearching);
    setQuery("");
  }

  const rows = (listed: readonly UsableApp[]) =>
    listed.map(({ id, name, icon: Icon, targetView }) => (
      <PhoneListRow
        key={id}
        leading={
          <span className={styles.icon}>
            <Icon size={20} />
          </span>
        }
        title={name}
        onPress={() => onNavigate(targetView)}
      />
    ));
  const found = query.trim() ? searchModules(apps, query) : null;

  return (
    <div className={styles.screen}>
      <section aria-label="Cuenta" className={styles.account}>
        <span aria-hidden="true" className={styles.badge}>
          {[...user.name.trim()][0]?.toUpperCase() ?? "?"}
        </span>
        <div className={styles.person}>
          <p className={styles.name}>{user.name}</p>
          <p className={styles.detail}>
            {[roleLabels[user.role] ?? user.role, workplaceDisplayName(store, "")]
              .filter(Boolean)
              .join(" · ")}
          </p>
        </div>
        <IconButton
          icon={isSearching ? X : Search}
          label={isSearching ? "Cerrar búsqueda" : "Buscar"}
          aria-expanded={isSearching}
          onClick={toggleSearch}
        />
      </section>
      {isSearching && (
        <div ref={search} className={styles.search}>
          <PhoneSearchField value={query} onChange={setQuery} label="Buscar módulo" />
        </div>
      )}
      {found?.length === 0 && (
        <PhoneEmptyState
          icon={<Search size={24} />}
          title="Sin resultados"
          message="Ningún módulo coincide con la búsqueda."
        />
      )}
      {found && found.length > 0 && (
        <PhoneListGroup label="Resultados">{rows(found)}</PhoneListGroup>
      )}
      {!found &&
        moreGroups(apps).map((group) => (
          <section key={group.title} className={styles.group}>
            <h2>{group.title}</h2>
            <PhoneListGroup label={group.title}>{rows(group.apps)}</PhoneListGroup>
          </section>
        ))}
      <KioskExitButton />
      <PhoneListGroup label="Sesión">
        <PhoneListRow
          leading={
            <span className={styles.icon}>
              <LogOut size={20} />
            </span>
          }
          title="Cerrar sesión"
          onPress={() => void onLogout()}
        />
      </PhoneListGroup>
    </div>
  );
}
