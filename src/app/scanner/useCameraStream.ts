/*
 * Opens a camera when its owner appears, plays it in a video element and stops it when the owner
 * goes. One effect does this and keeps the video track in a ref, through which the torch is
 * switched later. Each run of the effect has its own isOpen flag, so an answer that arrives after
 * the cleanup changes no state. A new width or height ends the run and opens another stream.
 */
import { useEffect, useRef, useState } from "react";
import type { CameraStatus } from "./scanRules";

interface RequestedSize {
  readonly width: number;
  readonly height: number;
}

/** Shows the rear camera in the video element that takes `videoRef`, for as long as its owner is there. */
export function useCameraStream({ width, height }: RequestedSize) {
  const videoRef = useRef<HTMLVideoElement>(null);
  const trackRef = useRef<MediaStreamTrack | null>(null);
  const [status, setStatus] = useState<CameraStatus>("STARTING");
  const [torchAvailable, setTorchAvailable] = useState(false);
  const [torchOn, setTorchOn] = useState(false);

  useEffect(() => {
    let isOpen = true;
    let stream: MediaStream | null = null;

    async function start() {
      setStatus("STARTING");
      setTorchAvailable(false);
      setTorchOn(false);
      if (!hasCameraAccess()) return setStatus("UNAVAILABLE");
      try {
        // "ideal" only states a preference: a device without a rear camera or this size still
        // gives a picture instead of an error.
        const opened = await navigator.mediaDevices.getUserMedia({
          video: {
            facingMode: { ideal: "environment" },
            width: { ideal: width },
            height: { ideal: height },
          },
          audio: false,
        });
        // The owner may leave while the permission prompt is open. The cleanup then found no
        // stream to stop, so without this the camera would stay on.
        if (!isOpen) return stopTracks(opened);
        stream = opened;
        show(opened);
      } catch (error) {
        const isDenied = error instanceof DOMException && error.name === "NotAllowedError";
        if (isOpen) setStatus(isDenied ? "DENIED" : "UNAVAILABLE");
      }
    }

    function show(opened: MediaStream) {
      const [track] = opened.getVideoTracks();
      trackRef.current = track ?? null;
      // Another application took the camera, or it was unplugged: the picture would stand still.
      track?.addEventListener("ended", () => isOpen && setStatus("UNAVAILABLE"));
      if (videoRef.current) {
        videoRef.current.srcObject = opened;
        videoRef.current.play().catch(() => {});
      }
      setTorchAvailable(hasTorch(track));
      setStatus("READY");
    }

    void start();
    return () => {
      isOpen = false;
      trackRef.current = null;
      if (stream) stopTracks(stream);
    };
  }, [width, height]);

  async function toggleTorch() {
    try {
      // The standard's types don't know the torch yet.
      const torch = { torch: !torchOn } as MediaTrackConstraintSet;
      await trackRef.current?.applyConstraints({ advanced: [torch] });
      // Set after the await, so a rejected constraint leaves torchOn as it was.
      setTorchOn(!torchOn);
    } catch {
      setTorchAvailable(false);
    }
  }

  return { videoRef, status, torchAvailable, torchOn, toggleTorch };
}

/** Web views offer no camera on an address without HTTPS. */
export function hasCameraAccess(): boolean {
  const { mediaDevices } = navigator as { mediaDevices?: Partial<MediaDevices> };
  return typeof mediaDevices?.getUserMedia === "function";
}

function hasTorch(track: MediaStreamTrack | undefined): boolean {
  // Some browsers lack getCapabilities; the torch then counts as missing.
  const capabilities = track?.getCapabilities?.() as { torch?: boolean } | undefined;
  return capabilities?.torch === true;
}

function stopTracks(stream: MediaStream): void {
  // Stopping a track from code fires no "ended" event, so the listener above stays quiet.
  for (const track of stream.getTracks()) track.stop();
}
