import type { RefObject } from "react";

interface PictureInputProps {
  /** For the button that opens it. */
  field: RefObject<HTMLInputElement | null>;
  onPick: (picture: File) => void;
  label?: string | undefined;
}

/** Picks a picture from the device; on a phone also from its camera. */
export const PictureInput = ({ field, onPick, label }: PictureInputProps) => (
  <input
    ref={field}
    type="file"
    accept="image/*"
    aria-label={label}
    hidden
    onChange={({ currentTarget }) => {
      const file = currentTarget.files?.[0];
      currentTarget.value = ""; // so that the same file can be picked again
      if (file) onPick(file);
    }}
  />
);
