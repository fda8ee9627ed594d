import type { IconComponent } from "#app/widgets/icon";
import styles from "./PictureThumbnail.module.css";

interface PictureThumbnailProps {
  /** A data URL; without one the icon stands there. */
  picture: string | null;
  alt?: string;
  icon: IconComponent;
}

export const PictureThumbnail = ({ picture, alt = "", icon: Icon }: PictureThumbnailProps) => (
  <span className={styles.thumbnail}>
    {picture ? <img src={picture} alt={alt} /> : <Icon size={24} />}
  </span>
);
