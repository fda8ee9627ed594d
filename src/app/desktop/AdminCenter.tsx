/*
 * Builds the areas from the session and device class on each render, narrows them by the search
 * text and lays them out in two columns inside HomeFrame. The columns and the Enter key work on
 * the same narrowed list, so Enter runs the first visible item that isn't locked. A choice in the
 * sidebar scrolls within this page, except for the settings, which navigate away.
 */
import { useRef, useState } from "react";
import { waiterDeviceText } from "#admin/modules/modulePermissionRules";
import { useSession } from "#app/session";
import { cachedDeviceClass, isWaiterDevice } from "#core/device/deviceState";
import styles from "./AdminCenter.module.css";
import { AdminItemCard } from "./AdminItemCard";
import { type AdminArea, buildAdminAreas } from "./adminAreas";
import type { SidebarKey } from "./DesktopSidebar";
import { type DesktopHomeProps, HomeFrame } from "./HomeFrame";

/** The home of a computer: every module under its line of work. */
export function AdminCenter(props: DesktopHomeProps) {
  const { context } = props;
  const session = useSession();
  const [searchQuery, setSearchQuery] = useState("");
  const [activeItem, setActiveItem] = useState<SidebarKey>("home");
  // HomeFrame attaches this only in its layout with a sidebar. Elsewhere it stays null, hence the
  // optional call in selectItem.
  const content = useRef<HTMLElement>(null);
  const areas = searchAreas(buildAdminAreas(context, session, cachedDeviceClass()), searchQuery);

  function selectItem(key: SidebarKey) {
    setActiveItem(key);
    // An area that the search has emptied has no section in the page. The lookup then finds
    // nothing and no scrolling happens, though the item is still marked as active.
    if (key === "home") content.current?.scrollTo({ top: 0, behavior: "smooth" });
    else if (key === "settings") context.onNavigate("SETTINGS");
    else document.getElementById(`area-${key}`)?.scrollIntoView({ behavior: "smooth" });
  }

  // Each area key has to be in one of these two filters, or its section is never drawn.
  const columns = [
    areas.filter(({ key }) => key === "cash" || key === "commercial"),
    areas.filter(({ key }) => key === "inventory" || key === "tax"),
  ];
  return (
    <HomeFrame
      {...props}
      ref={content}
      activeItem={activeItem}
      onSelectItem={selectItem}
      searchQuery={searchQuery}
      onSearchChange={setSearchQuery}
      onSearchEnter={() =>
        areas
          .flatMap(({ items }) => items)
          .find(({ isAllowed }) => isAllowed)
          ?.onClick()
      }
    >
      <header className={styles.heading}>
        <h1>Centro de administración</h1>
        <p>{isWaiterDevice() ? waiterDeviceText : "Módulos por Área de Negocio"}</p>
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
    </HomeFrame>
  );
}

/**
 * The id has to keep the form that selectItem looks up, such as area-cash. The count covers what
 * the search left, locked items included.
 */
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

/**
 * An empty query matches every text, so it only drops areas without items. " Caja " becomes "caja"
 * and finds "Terminales & Cajas" by name and "Retiro / Entrada" by description. Area titles aren't
 * searched, and accents count.
 */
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
