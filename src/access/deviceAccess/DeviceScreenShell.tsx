/*
 * Lays out the pages about the device's access: an icon beside a status badge, a heading with its
 * message, and below them whatever the caller passes as children.
 */
import type { ReactNode } from "react";
import type { IconComponent } from "#app/widgets/icon";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { AccessHeading, AccessLayout } from "../layout/AccessLayout";
import styles from "./DeviceScreenShell.module.css";

interface DeviceScreenShellProps {
  icon: IconComponent;
  title: string;
  message: string;
  statusLabel: string;
  /**
   * Picks both the style of the icon and the variant of the badge, so a new tone needs a class in
   * the style sheet too.
   */
  tone?: "warning" | "danger" | undefined;
  children: ReactNode;
}

/** A page about the device itself: what state it is in, and what can be done about it. */
export function DeviceScreenShell(props: DeviceScreenShellProps) {
  // The icon is renamed because JSX takes a lowercase tag for an HTML element.
  const { icon: Icon, title, message, statusLabel, tone = "warning", children } = props;
  return (
    <AccessLayout>
      <div className={styles.top}>
        <span className={`${styles.icon} ${styles[tone]}`}>
          <Icon size={24} />
        </span>
        <StatusBadge variant={tone}>{statusLabel}</StatusBadge>
      </div>
      <AccessHeading title={title}>{message}</AccessHeading>
      {children}
    </AccessLayout>
  );
}
