import { type ReactNode, useRef, useState } from "react";
import { useSession } from "#app/session";
import type { ViewContext } from "../views/viewContext";
import styles from "./AdminCenter.module.css";
import { AdminItemCard } from "./AdminItemCard";
import { type AdminArea, buildAdminAreas } from "./adminAreas";
import { DesktopHeader } from "./DesktopHeader";
import { DesktopSidebar, type SidebarKey, sidebarItems } from "./DesktopSidebar";

export interface DesktopHomeProps {
  context: ViewContext;
  onOpenAssistant: () => void;
  /** The state of the connection and what needs an answer. */
  status: ReactNode;
}

/** The home of a computer: every module under its line of work. */
export function AdminCenter({ context, onOpenAssistant, status }: DesktopHomeProps) {
  const session = useSession();
  const [searchQuery, setSearchQuery] = useState("");
  const [activeItem, setActiveItem] = useState<SidebarKey>("home");
  const content = useRef<HTMLElement>(null);
  const areas = searchAreas(buildAdminAreas(context, session), searchQuery);

  function selectItem(key: SidebarKey) {
    setActiveItem(key);
    if (key === "home") content.current?.scrollTo({ top: 0, behavior: "smooth" });
    else if (key === "settings") context.onNavigate("SETTINGS");
    else document.getElementById(`area-${key}`)?.scrollIntoView({ behavior: "smooth" });
  }

  const columns = [
    areas.filter(({ key }) => key === "cash" || key === "commercial"),
    areas.filter(({ key }) => key === "inventory" || key === "tax"),
  ];
  return (
    <div className={styles.page}>
      <DesktopSidebar
        activeItem={activeItem}
        onSelectItem={selectItem}
        onOpenAssistant={onOpenAssistant}
        onLogout={context.onLogout}
      />
      <div className={styles.main}>
        <DesktopHeader
          area={activeItem === "home" ? undefined : labelOf(activeItem)}
          searchQuery={searchQuery}
          onSearchChange={setSearchQuery}
          status={status}
        />
        <main ref={content} className={styles.content}>
          <header className={styles.heading}>
            <h1>Centro de administración</h1>
            <p>Módulos por Área de Negocio</p>
          </header>
          {areas.length === 0 && (
            <p role="status">{`No se encontraron módulos con el término "${searchQuery}"`}</p>
          )}
          <div className={styles.columns}>
            {columns.map((column, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: there are always these two
              <div key={index} className={styles.column}>
                {column.map((area) => (
                  <AdminAreaSection key={area.key} area={area} />
                ))}
              </div>
            ))}
          </div>
        </main>
      </div>
    </div>
  );
}

function AdminAreaSection({ area }: { area: AdminArea }) {
  return (
    <section id={`area-${area.key}`} className={styles.area}>
      <h2>
        {area.title}
        <span className={styles.count}>{area.items.length}</span>
      </h2>
      <ul className={styles.items}>
        {area.items.map((item) => (
          <li key={item.id}>
            <AdminItemCard item={item} />
          </li>
        ))}
      </ul>
    </section>
  );
}

const labelOf = (key: SidebarKey) => sidebarItems.find((item) => item.key === key)?.label;

function searchAreas(areas: readonly AdminArea[], query: string): AdminArea[] {
  const wanted = query.trim().toLowerCase();
  return areas
    .map((area) => ({
      ...area,
      items: area.items.filter(({ name, description }) =>
        [name, description].some((text) => text.toLowerCase().includes(wanted)),
      ),
    }))
    .filter((area) => area.items.length > 0);
}
