import styles from "./IconWell.module.css";
import type { IconComponent } from "./icon";

/** A sign on its own ground, as beside a figure or at the start of a row. */
export const IconWell = ({ icon: Icon }: { icon: IconComponent }) => (
  <span className={styles.well}>
    <Icon size={20} />
  </span>
);
