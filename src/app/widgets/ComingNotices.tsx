import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from "react";
import styles from "./ComingNotices.module.css";
import { haveSlid } from "./strayPresses";

/** Notices that come and go by themselves above what people tap: nobody means what they push under the finger. */
export function ComingNotices({ children }: { children: ReactNode }) {
  const notices = useRef<HTMLDivElement>(null);
  const seen = useRef<{ height: number; below: readonly Element[] }>({ height: 0, below: [] });

  const look = useEffectEvent(() => {
    const element = notices.current;
    if (!element) return;
    const { height, below } = seen.current;
    seen.current = { height: element.offsetHeight, below: elementsAfter(element) };
    // What has come together with them was nowhere else before.
    if (seen.current.height !== height && below.length > 0) haveSlid(below);
  });

  useLayoutEffect(() => look());
  useLayoutEffect(() => {
    const watcher = new ResizeObserver(() => look()); // a notice can also change without the page
    if (notices.current) watcher.observe(notices.current);
    return () => watcher.disconnect();
  }, []);
  return (
    <div ref={notices} className={styles.notices}>
      {children}
    </div>
  );
}

const elementsAfter = ({ nextElementSibling: next }: Element): Element[] =>
  next ? [next, ...elementsAfter(next)] : [];
