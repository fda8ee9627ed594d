import styles from "./Avatar.module.css";
import { initialsOf } from "./displayNameRules";

/** The initials of a person, who is named in full beside it or by the button around it. */
export function Avatar({ name }: { name: string }) {
  return (
    <span aria-hidden="true" className={styles.avatar}>
      {initialsOf(name)}
    </span>
  );
}
