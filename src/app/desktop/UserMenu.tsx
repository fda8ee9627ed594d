/*
 * Shows the person's name and role on a button that opens a small menu with the apps, logout and,
 * for a super admin, the master panel. The browser's popover does the opening and closing, so no
 * React state is needed.
 */
import { useId, useRef } from "react";
import { roleLabels } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { Avatar } from "#app/widgets/Avatar";
import type { ViewId } from "../accessRules/viewRules";
import styles from "./UserMenu.module.css";

interface UserMenuProps {
  onNavigate: (view: ViewId) => void;
  onLogout: () => void;
}

export function UserMenu({ onNavigate, onLogout }: UserMenuProps) {
  const { user } = useSession();
  // Ties the button to its popover. A generated id stays unique even if the menu is drawn twice.
  const menuId = useId();
  const menu = useRef<HTMLDivElement>(null);
  const role = roleLabels[user.role] ?? user.role;
  // " Ana " becomes "ANA", and a name of spaces only becomes "USUARIO".
  const name = user.name.trim().toUpperCase() || "USUARIO";

  const entry = (label: string, onSelect: () => void) => (
    <button
      type="button"
      className={styles.entry}
      onClick={() => {
        // A click inside a popover doesn't close it, so this has to be done by hand before the
        // choice is carried out.
        menu.current?.hidePopover();
        onSelect();
      }}
    >
      {label}
    </button>
  );

  return (
    <>
      <button
        type="button"
        popoverTarget={menuId}
        className={styles.button}
        aria-label={`${name}, ${role}`}
      >
        <Avatar name={user.name} />
        <span className={styles.person}>
          <strong>{name}</strong>
          {role}
        </span>
      </button>
      <div ref={menu} id={menuId} popover="auto" className={styles.menu}>
        <p className={styles.heading}>
          <strong>{user.name}</strong>
          {role}
        </p>
        {entry("Menú de aplicaciones", () => onNavigate("APPS"))}
        {user.role === "SUPERADMIN" &&
          entry("Panel SuperAdmin SaaS", () => onNavigate("SUPERADMIN"))}
        {entry("Cerrar sesión", onLogout)}
      </div>
    </>
  );
}
