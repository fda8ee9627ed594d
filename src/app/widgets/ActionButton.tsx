import type { ComponentProps } from "react";
import styles from "./ActionButton.module.css";
import { classNames } from "./classNames";
import type { IconComponent } from "./icon";

interface ButtonLook {
  label: string;
  icon?: IconComponent | undefined;
  /** One primary button a screen; danger only for the last step of a destructive act. */
  variant?: "primary" | "secondary" | "danger" | undefined;
  size?: "sm" | "md" | "lg" | undefined;
  animated?: boolean | undefined;
  /** Its work is under way: it answers no press, but keeps the focus, which a disabled one loses. */
  isBusy?: boolean | undefined;
}

type ButtonProps = ButtonLook & Omit<ComponentProps<"button">, "type" | "children">;

export function ActionButton(props: ButtonProps) {
  return <Button {...props} type="button" />;
}

/** Sends the form it stands in, or the one whose id it names in `form`. */
export function SubmitButton(props: ButtonProps) {
  return <Button {...props} type="submit" />;
}

function Button(props: ButtonProps & { type: "button" | "submit" }) {
  const { label, icon: Icon, variant = "primary", size = "md", animated, isBusy, ...rest } = props;
  const look = [styles.button, styles[variant], styles[size], animated && styles.animated];
  return (
    <button
      {...rest}
      aria-disabled={isBusy || undefined}
      className={classNames(...look, props.className)}
      onClick={(event) => {
        if (isBusy) event.preventDefault();
        else props.onClick?.(event);
      }}
    >
      {Icon && <Icon size={size === "sm" ? 16 : 20} />}
      {label}
    </button>
  );
}
