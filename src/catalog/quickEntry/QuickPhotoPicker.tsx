import { Camera, ImageIcon, Trash2 } from "lucide-react";
import { useRef } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { PictureInput } from "../photos/PictureInput";
import { PictureThumbnail } from "./PictureThumbnail";
import styles from "./QuickPhotoPicker.module.css";

interface QuickPhotoPickerProps {
  /** A data URL, or empty. */
  photo: string;
  isCompressing: boolean;
  onPick: (picture: File) => void;
  onRemove: () => void;
}

export function QuickPhotoPicker(props: QuickPhotoPickerProps) {
  const { photo, isCompressing, onPick, onRemove } = props;
  const field = useRef<HTMLInputElement>(null);
  const label = photo ? "Cambiar foto" : "Tomar o subir foto";

  return (
    <div className={styles.picker}>
      <PictureThumbnail picture={photo || null} alt="Foto del producto" icon={ImageIcon} />
      <PictureInput field={field} onPick={onPick} />
      <ActionButton
        label={isCompressing ? "Procesando..." : label}
        icon={Camera}
        variant="secondary"
        onClick={() => field.current?.click()}
        isBusy={isCompressing}
      />
      {photo && <IconButton icon={Trash2} label="Quitar la foto" onClick={onRemove} />}
    </div>
  );
}
