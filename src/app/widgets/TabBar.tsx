import { useEffect, useRef } from "react";
import { classNames } from "./classNames";
import type { IconComponent } from "./icon";
import styles from "./TabBar.module.css";

export interface Tab<Id extends string = string> {
  readonly id: Id;
  readonly label: string;
  readonly icon?: IconComponent | undefined;
  readonly count?: number | undefined;
}

interface TabBarProps<Id extends string> {
  tabs: readonly Tab<Id>[];
  /** Null when what is shown is none of them. */
  activeTab: Id | null;
  onTabChange: (id: Id) => void;
}

export function TabBar<Id extends string>({ tabs, activeTab, onTabChange }: TabBarProps<Id>) {
  const bar = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const tab = bar.current?.querySelector(`[data-tab="${activeTab}"]`);
    if (bar.current && tab) bringIntoView(bar.current, tab);
  }, [activeTab]);

  return (
    <div ref={bar} className={styles.bar}>
      {tabs.map(({ id, label, icon: Icon, count }) => (
        <button
          key={id}
          type="button"
          data-tab={id} // for what is dropped on it
          aria-pressed={id === activeTab}
          className={classNames(styles.tab, id === activeTab && styles.active)}
          onClick={() => onTabChange(id)}
        >
          {Icon && <Icon size={16} />}
          {count === undefined ? label : `${label} (${count})`}
        </button>
      ))}
    </div>
  );
}

/** A narrow screen shows only some of the tabs. */
function bringIntoView(bar: Element, tab: Element): void {
  const [frame, { left, right }] = [bar.getBoundingClientRect(), tab.getBoundingClientRect()];
  bar.scrollLeft += Math.min(0, left - frame.left) + Math.max(0, right - frame.right);
}
