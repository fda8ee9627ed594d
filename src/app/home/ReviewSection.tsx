import { CircleCheck } from "lucide-react";
import { openNotifications } from "#access/notifications/openNotifications";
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
  const opener = (view: ReviewItem["view"]) => {
    if (view === "NOTIFICATIONS") return openNotifications;
    return openable.has(view) ? () => onOpenModule(view) : undefined;
  };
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
          {items.map(({ id, label, store, count, view, tone }) => (
            <PhoneListRow
              key={id}
              leading={<span className={classNames(styles.sign, styles[tone])} />}
              title={label}
              subtitle={store}
              trailing={count}
              onPress={opener(view)}
            />
          ))}
        </PhoneListGroup>
      )}
    </section>
  );
}
