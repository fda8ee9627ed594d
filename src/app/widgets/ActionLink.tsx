import { openExternalLink } from "../host/nativeHost";
import styles from "./ActionButton.module.css";
import { classNames } from "./classNames";
import type { IconComponent } from "./icon";

interface ActionLinkProps {
  label: string;
  icon?: IconComponent | undefined;
  href: string;
  /** How it is read out where there are several alike. */
  "aria-label"?: string | undefined;
}

/** Looks like a small button and leads out of the application, in a window of its own. */
export function ActionLink({ label, icon: Icon, href, ...rest }: ActionLinkProps) {
  return (
    <a
      {...rest}
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className={classNames(styles.button, styles.secondary, styles.sm)}
      onClick={(event) => {
        if (openExternalLink(href)) event.preventDefault();
      }}
    >
      {Icon && <Icon size={16} />}
      {label}
    </a>
  );
}
