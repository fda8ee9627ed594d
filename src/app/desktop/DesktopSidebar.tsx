/*
 * Draws the left column of the desktop home: the business, the workspace items, the assistant, the
 * person and the ways out. It only reports which item was chosen, and the home that uses it
 * decides whether that means scrolling or navigating. The list of items is exported because
 * HomeFrame takes the header's area name from it.
 */
import { Boxes, House, Landmark, LogOut, Settings, Store, Wallet } from "lucide-react";
import { KioskExitButton } from "#access/kiosk/KioskExitButton";
import { roleLabels } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { BrandLogo } from "#app/widgets/BrandLogo";
import { businessDisplayName } from "#app/widgets/displayNameRules";
import type { IconComponent } from "#app/widgets/icon";
import { AssistantAvatar } from "#assistant/chat/AssistantAvatar";
import styles from "./DesktopSidebar.module.css";

/**
 * The four keys between "home" and "settings" are also the area keys of the admin centre, which
 * turns them into section ids. Renaming one on one side only would break the scrolling.
 */
export type SidebarKey = "home" | "cash" | "inventory" | "commercial" | "tax" | "settings";

/**
 * The order here is the order of the buttons. Labels may be changed freely, since the homes decide
 * by key. These labels are shorter than the area titles in the page and are kept apart from them.
 */
export const sidebarItems: readonly {
  readonly key: SidebarKey;
  readonly label: string;
  readonly icon: IconComponent;
}[] = [
  { key: "home", label: "Inicio", icon: House },
  { key: "cash", label: "Operaciones de Caja", icon: Wallet },
  { key: "inventory", label: "Inventario y Almacén", icon: Boxes },
  { key: "commercial", label: "Gestión Comercial y Tiendas", icon: Store },
  { key: "tax", label: "Tributación y Reportes", icon: Landmark },
  { key: "settings", label: "Configuración del Sistema", icon: Settings },
];

interface DesktopSidebarProps {
  /**
   * Left out by a home that doesn't track a position, and then "home" is marked.
   */
  activeItem?: SidebarKey;
  onSelectItem: (key: SidebarKey) => void;
  /** Absent while the business's record is still on its way. */
  onOpenAssistant: (() => void) | undefined;
  /**
   * The button doesn't wait for the promise, so the sidebar shows no progress or failure of the
   * logout.
   */
  onLogout: () => Promise<void>;
}

export function DesktopSidebar(props: DesktopSidebarProps) {
  const { activeItem = "home", onSelectItem, onOpenAssistant, onLogout } = props;
  // The store can be absent. The logo then falls back to the brand's, the name to "Mi negocio" and
  // the tax number to "Plataforma Zelto". A store without a logo or tax number gets the same
  // fallback for that part. A role without a label is shown as its raw code.
  const { user, store } = useSession();
  return (
    <aside className={styles.sidebar}>
      <div className={styles.brand}>
        {store?.logoUrl ? (
          <img src={store.logoUrl} alt="Logo" className={styles.logo} />
        ) : (
          <BrandLogo size={34} />
        )}
        <div>
          <p className={styles.business}>{businessDisplayName(store, "Mi negocio")}</p>
          <p className={styles.detail}>
            {store?.taxId ? `RUC ${store.taxId}` : "Plataforma Zelto"}
          </p>
        </div>
      </div>
      <nav aria-labelledby="workspace-caption" className={styles.items}>
        <p id="workspace-caption" className={styles.caption}>
          ESPACIO DE TRABAJO
        </p>
        {sidebarItems.map(({ key, label, icon: Icon }) => (
          <button
            key={key}
            type="button"
            aria-current={key === activeItem || undefined}
            className={styles.item}
            onClick={() => onSelectItem(key)}
          >
            <Icon size={20} />
            {label}
          </button>
        ))}
      </nav>
      <div className={styles.bottom}>
        {onOpenAssistant && (
          <button type="button" className={styles.item} onClick={onOpenAssistant}>
            <AssistantAvatar size="xs" />
            <span>
              Pemi
              <span className={styles.detail}>Tu asistente de Zelto</span>
            </span>
          </button>
        )}
        <h2 className={styles.person}>
          {user.name} ({roleLabels[user.role] ?? user.role})
        </h2>
        <KioskExitButton />
        <button type="button" className={styles.item} onClick={() => void onLogout()}>
          <LogOut size={20} />
          Cerrar sesión
        </button>
      </div>
    </aside>
  );
}
