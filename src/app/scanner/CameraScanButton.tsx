import { ScanBarcode } from "lucide-react";
import { useState } from "react";
import { classNames } from "#app/widgets/classNames";
import { currentFormFactor, useFormFactor } from "#app/widgets/formFactor";
import styles from "./CameraScanButton.module.css";
import { CameraScanner } from "./CameraScanner";
import type { ScanMode, ScanResult } from "./scanRules";
import { hasCameraAccess } from "./useCameraStream";

interface CameraScanButtonProps {
  mode: ScanMode;
  /** Says whether the code was accepted; no answer accepts it. */
  onCode: (code: string) => ScanResult | undefined;
  label?: string | undefined;
  /** The scanner's own title. */
  title?: string | undefined;
  className?: string | undefined;
  disabled?: boolean | undefined;
}

/** Stands next to a code field or a product search. Not there at a desktop, which has a barcode reader. */
export function CameraScanButton(props: CameraScanButtonProps) {
  const { mode, onCode, label, title, className, disabled } = props;
  const [isScanning, setIsScanning] = useState(false);
  useFormFactor(); // appears and goes when the window turns into another kind of device
  if (!isCameraScanAvailable()) return null;

  const name = label ?? "Escanear con cámara";
  return (
    <>
      <button
        type="button"
        className={classNames(styles.button, !label && styles.square, className)}
        aria-label={name}
        title={name}
        disabled={disabled}
        onClick={() => setIsScanning(true)}
      >
        <ScanBarcode size={20} />
        {label}
      </button>
      {isScanning && (
        <CameraScanner
          mode={mode}
          onCode={onCode}
          onClose={() => setIsScanning(false)}
          title={title}
        />
      )}
    </>
  );
}

export function isCameraScanAvailable(): boolean {
  return currentFormFactor() !== "DESKTOP" && hasCameraAccess();
}
