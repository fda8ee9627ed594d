/*
 * Surrounds the content of either home with search, assistant and logout, in one of two layouts.
 * Inside a shell that brings its own header, it adds only a row of tools above the content.
 * Otherwise it draws the sidebar, the header and a main element. The search text belongs to the
 * home that uses the frame, while the frame itself only remembers whether the assistant is open.
 */
import { LogOut, MessageCircle } from "lucide-react";
import { type ReactNode, type Ref, use, useState } from "react";
import { KioskExitButton } from "#access/kiosk/KioskExitButton";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { LazyDialog } from "#app/widgets/LazyDialog";
import { LazyPart } from "#app/widgets/lazyPart";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import type { ViewContext } from "../views/viewContext";
import { DesktopHeader, ModuleSearch } from "./DesktopHeader";
import { DesktopSidebar, type SidebarKey, sidebarItems } from "./DesktopSidebar";
import styles from "./HomeFrame.module.css";

/**
 * The dynamic import keeps the chat out of the first load. The part is created once at module
 * level, so rendering again doesn't create another.
 */
export const assistantDrawer = new LazyPart(
  async () => (await import("#assistant/chat/ChatbotDrawer")).ChatbotDrawer,
);

export interface DesktopHomeProps {
  context: ViewContext;
  /** The state of the connection and what needs an answer. */
  status: ReactNode;
}

interface HomeFrameProps extends DesktopHomeProps {
  /** The part of the workspace that is shown. */
  activeItem?: SidebarKey;
  /**
   * Called from the sidebar only, so never in the layout inside a shell.
   */
  onSelectItem: (key: SidebarKey) => void;
  searchQuery: string;
  onSearchChange: (text: string) => void;
  /** Opens the first module that was found and isn't locked. */
  onSearchEnter: () => void;
  /** What scrolls. */
  ref?: Ref<HTMLElement>;
  children: ReactNode;
}

/** What surrounds the modules of a home. A tablet has its own tabs and header: there only what they lack is left. */
export function HomeFrame(props: HomeFrameProps) {
  const { context, status, activeItem = "home", onSelectItem, children } = props;
  const { onLogout } = context;
  const { store } = useSession();
  const [isAssistantOpen, setIsAssistantOpen] = useState(false);
  // Undefined without a store, which hides the assistant's button in both layouts.
  const openAssistant = store ? () => setIsAssistantOpen(true) : undefined;
  // Built once and placed in both layouts, beside the content and not within it, so that either
  // button opens the same dialog.
  const assistant = (
    <LazyDialog
      part={assistantDrawer}
      isOpen={isAssistantOpen}
      onClose={() => setIsAssistantOpen(false)}
      context={context}
    />
  );
  const search = {
    value: props.searchQuery,
    onChange: props.onSearchChange,
    onEnter: props.onSearchEnter,
  };

  // A truthy context value means that a shell already shows a header. In this branch status,
  // activeItem, onSelectItem and ref go unused, so a home can't count on its ref being filled.
  if (use(ShellHeaderContext)) {
    return (
      <div className={styles.content}>
        <div className={styles.tools}>
          <ModuleSearch {...search} />
          {openAssistant && (
            <ActionButton
              label="Pemi"
              title="Tu asistente de Zelto"
              icon={MessageCircle}
              variant="secondary"
              onClick={openAssistant}
            />
          )}
          <KioskExitButton />
          <ActionButton
            label="Cerrar sesión"
            icon={LogOut}
            variant="secondary"
            onClick={() => void onLogout()}
          />
        </div>
        {children}
        {assistant}
      </div>
    );
  }
  // "home" gives undefined on purpose, as the header then names the store. "cash" gives
  // "Operaciones de Caja".
  const area = sidebarItems.find(({ key }) => key === activeItem && key !== "home")?.label;
  return (
    <div className={styles.page}>
      <DesktopSidebar
        activeItem={activeItem}
        onSelectItem={onSelectItem}
        onOpenAssistant={openAssistant}
        onLogout={onLogout}
      />
      <div className={styles.main}>
        <DesktopHeader area={area} status={status}>
          <ModuleSearch {...search} />
        </DesktopHeader>
        <main ref={props.ref} className={styles.content}>
          {children}
        </main>
      </div>
      {assistant}
    </div>
  );
}
