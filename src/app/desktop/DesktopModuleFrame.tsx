/*
 * Stacks the super admin banner, the top bar and the module's content, in that order. It keeps no
 * state: the context goes on to the banner and the bar, and the status to the bar alone.
 */
import type { ReactNode } from "react";
import { SuperAdminBanner } from "../home/SuperAdminBanner";
import type { ViewContext } from "../views/viewContext";
import styles from "./DesktopModuleFrame.module.css";
import { TopBar } from "./TopBar";

interface DesktopModuleFrameProps {
  currentView: string;
  context: ViewContext;
  status: ReactNode;
  children: ReactNode;
}

/** An open module on a computer, under the top bar. */
export function DesktopModuleFrame(props: DesktopModuleFrameProps) {
  const { currentView, context, status, children } = props;
  return (
    <div className={styles.frame}>
      <SuperAdminBanner context={context} />
      <TopBar currentView={currentView} context={context} status={status} />
      <main className={styles.content}>{children}</main>
    </div>
  );
}
