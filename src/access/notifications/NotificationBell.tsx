import { Bell } from "lucide-react";
import { type CSSProperties, useEffect, useId, useRef, useState } from "react";
import { useBackClose } from "#app/widgets/backClose";
import { CountBadge } from "#app/widgets/CountBadge";
import styles from "./NotificationBell.module.css";
import { type NoticeModule, NotificationList } from "./NotificationList";
import { onNotificationsAsked } from "./openNotifications";
import { useNotifications } from "./useNotifications";

interface NotificationBellProps {
  onOpenModule: (module: NoticeModule) => void;
}

export function NotificationBell({ onOpenModule }: NotificationBellProps) {
  const notifications = useNotifications();
  const { count, refresh } = notifications;
  const panelId = useId();
  const button = useRef<HTMLButtonElement>(null);
  const panel = useRef<HTMLElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [place, setPlace] = useState<CSSProperties>({});
  const close = () => panel.current?.hidePopover();
  useBackClose(isOpen, close);
  useEffect(() => onNotificationsAsked(() => panel.current?.showPopover()), []);

  function open() {
    if (button.current) setPlace(placeBelow(button.current));
    void refresh();
  }

  return (
    <>
      <button
        ref={button}
        type="button"
        popoverTarget={panelId}
        aria-label={`Notificaciones: ${count} por revisar`}
        className={styles.bell}
      >
        <Bell size={20} />
        <CountBadge count={count} />
      </button>
      <section
        ref={panel}
        id={panelId}
        popover="auto"
        aria-label="Notificaciones"
        className={styles.panel}
        style={place}
        onBeforeToggle={(event) => event.newState === "open" && open()}
        onToggle={(event) => setIsOpen(event.newState === "open")}
      >
        {isOpen && (
          <NotificationList
            notifications={notifications}
            onOpenModule={(module) => {
              close();
              onOpenModule(module);
            }}
          />
        )}
      </section>
    </>
  );
}

const placeBelow = (button: HTMLElement): CSSProperties => {
  const { bottom, right } = button.getBoundingClientRect();
  return { top: bottom + 8, right: Math.max(8, window.innerWidth - right) };
};
