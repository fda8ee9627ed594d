import type { ComponentProps } from "react";
import { classNames } from "./classNames";
import styles from "./IconButton.module.css";
import type { IconComponent } from "./icon";

type IconButtonProps = Omit<ComponentProps<"button">, "type" | "children"> & {
  icon: IconComponent;
  /** What it does: read out, and shown when the mouse rests on it. */
  label: string;
  /** With a border, as beside a search field. */
  framed?: boolean | undefined;
};

export function IconButton({ icon: Icon, label, framed, className, ...rest }: IconButtonProps) {
  return (
    <button
      title={label}
      {...rest}
      type="button"
      aria-label={label}
      className={classNames(styles.button, framed && styles.framed, className)}
    >
      <Icon size={20} />
    </button>
  );
}
