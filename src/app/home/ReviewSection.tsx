import { CircleCheck } from "lucide-react";
import { useEffect } from "react";
import { openNotifications } from "#access/notifications/openNotifications";
import { askForFilter } from "#app/widgets/askedFilter";
import { classNames } from "#app/widgets/classNames";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import type { ViewId } from "../accessRules/viewRules";
import styles from "./ReviewSection.module.css";
import type { ReviewItem } from "./reviewRules";

interface ReviewSectionProps {
  /** Null while they are being counted. */
  items: readonly ReviewItem[] | null;
  openable: ReadonlySet<string>;
  onOpenModule: (view: ViewId) => void;
}

export function ReviewSection({ items, openable, onOpenModule }: ReviewSectionProps) {
  const opener = ({ view, filter }: ReviewItem) => {
    if (view === "NOTIFICATIONS") return openNotifications;
    if (!openable.has(view)) return undefined;
    return () => {
      askForFilter(filter);
      onOpenModule(view);
    };
  };
  useEffect(() => askForFilter(), []); // somebody may be back before the screen had opened
  return (
    <section className={styles.section}>
      <h2>Para revisar</h2>
      {items?.length === 0 && (
        <p className={styles.fine}>
          <CircleCheck size={20} />
          Todo en orden
        </p>
      )}
      {items && items.length > 0 && (
        <PhoneListGroup label="Para revisar">
          {items.map((item) => (
            <PhoneListRow
              key={item.id}
              leading={<span className={classNames(styles.sign, styles[item.tone])} />}
              title={item.label}
              subtitle={item.store}
              trailing={item.count}
              onPress={opener(item)}
            />
          ))}
        </PhoneListGroup>
      )}
    </section>
  );
}
