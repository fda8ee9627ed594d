/*
 * Shows the live camera full-screen and sends the codes from two sources, the decoded video and a
 * barcode reader that types like a keyboard, into one handler. The handler asks the caller for a
 * verdict, answers with sound, vibration and a message, counts accepted codes and may close the
 * scanner. The camera and the decoder each keep a status, from which the error text and the hint
 * are derived at each render.
 */
import { useState } from "react";
import { triggerHaptic } from "#app/host/nativeHost";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { CameraFrame, CameraHint } from "./CameraFrame";
import styles from "./CameraScanner.module.css";
import { scanBeep } from "./scanBeep";
import {
  cameraErrorText,
  closesScanner,
  doneLabel,
  type ScanMode,
  type ScanResult,
} from "./scanRules";
import { useBarcodeScanner } from "./useBarcodeScanner";
import { useCameraStream } from "./useCameraStream";
import { useKeyboardWedgeScanner } from "./useKeyboardWedgeScanner";

interface CameraScannerProps {
  mode: ScanMode;
  /** Says whether the code was accepted; no answer accepts it. */
  onCode: (code: string) => ScanResult | undefined;
  onClose: () => void;
  title?: string | undefined;
  /** The code for which the camera was closed last time. It is read again only after it has left the picture. */
  readBefore?: string | undefined;
}

/** The full-screen camera that reads barcodes. */
export function CameraScanner(props: CameraScannerProps) {
  const { mode, onCode, onClose, title = "Escanear con la cámara" } = props;
  const camera = useCameraStream({ width: 1280, height: 720 });
  // Decoding waits for the camera, so this status stays LOADING until the camera is first READY.
  const decoderStatus = useBarcodeScanner(
    camera.videoRef,
    camera.status === "READY",
    handleCode,
    props.readBefore,
  );
  const [lastResult, setLastResult] = useState<ScanResult | null>(null);
  const [readings, setReadings] = useState(0);
  // The check for codes that stay in view belongs to the video hook; codes from here go to
  // handleCode without it.
  useKeyboardWedgeScanner({ enabled: true, onScan: handleCode });

  function handleCode(code: string) {
    // A caller that returns nothing accepts the code, which in SINGLE mode also closes the
    // scanner.
    const result = onCode(code) ?? { ok: true, message: `Leído: ${code}` };
    scanBeep(result.ok ? "success" : "error");
    triggerHaptic(result.ok ? "SUCCESS" : "LIGHT");
    setLastResult(result);
    // Refused codes don't count: accepted, refused, accepted ends as "Listo (2 lecturas)".
    if (result.ok) setReadings((count) => count + 1);
    if (closesScanner(result, mode)) onClose();
  }

  // An error also brings up the button "Volver", even in SINGLE mode, which otherwise has no
  // button in the footer.
  const error = cameraErrorText(camera.status, decoderStatus);
  const isPreparing = camera.status === "STARTING" || decoderStatus === "LOADING";
  return (
    <CameraFrame
      title={title}
      camera={camera}
      error={error}
      onClose={onClose}
      footer={
        <>
          <p
            role="status"
            className={classNames(styles.result, lastResult?.ok === false && styles.refused)}
          >
            {lastResult?.message}
          </p>
          {(mode === "CONTINUOUS" || error) && (
            <ActionButton
              label={error ? "Volver" : doneLabel(readings)}
              size="lg"
              onClick={onClose}
            />
          )}
        </>
      }
    >
      <div className={styles.frame} />
      <CameraHint>
        {isPreparing ? "Preparando el lector..." : "Pon el código dentro del marco"}
      </CameraHint>
    </CameraFrame>
  );
}
