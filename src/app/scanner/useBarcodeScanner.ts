import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { type BarcodeEngine, getBarcodeEngine } from "./barcodeEngine";
import { codeFromBefore, type DecoderStatus, lookAtFrame, type SeenCode } from "./scanRules";

const intervalMs = 150;

/** Reads the live video while it is ready and reports each code once for as long as it stays in view. */
export function useBarcodeScanner(
  videoRef: RefObject<HTMLVideoElement | null>,
  isCameraReady: boolean,
  onCode: (code: string, format: string) => void,
  /** It may still lie before the camera, and counts as read until it has left. */
  readBefore?: string,
): DecoderStatus {
  const [status, setStatus] = useState<DecoderStatus>("LOADING");
  const report = useEffectEvent(onCode);
  const seenBefore = useEffectEvent((now: number) =>
    readBefore ? codeFromBefore(readBefore, now) : null,
  );

  useEffect(() => {
    if (!isCameraReady) return;
    let isOpen = true;
    let nextAttempt: ReturnType<typeof setTimeout> | undefined;
    let last: SeenCode | null = null;

    async function start() {
      setStatus("LOADING");
      try {
        const engine = await getBarcodeEngine();
        if (!isOpen) return;
        setStatus("READY");
        void attempt(engine);
      } catch {
        if (isOpen) setStatus("FAILED");
      }
    }

    async function attempt(engine: BarcodeEngine) {
      const readings = await readFrame(engine, videoRef.current);
      if (!isOpen) return;
      nextAttempt = setTimeout(attempt, intervalMs, engine);
      if (!readings) return;

      const reading = readings.find(({ rawValue }) => rawValue.trim() !== "");
      const code = reading?.rawValue.trim() ?? null;
      const now = Date.now();
      const { seen, isNew } = lookAtFrame(last ?? seenBefore(now), code, now);
      last = seen;
      if (reading && code && isNew) report(code, reading.format);
    }

    void start();
    return () => {
      isOpen = false;
      clearTimeout(nextAttempt);
    };
  }, [isCameraReady, videoRef]);

  return status;
}

/** Null when the frame could not be examined, which says nothing about what it shows. */
async function readFrame(engine: BarcodeEngine, video: HTMLVideoElement | null) {
  if (!video || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return null;
  try {
    return await engine.detect(video);
  } catch {
    return null;
  }
}
