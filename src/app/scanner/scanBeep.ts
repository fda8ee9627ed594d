import { playTone, type Tone } from "../host/playTone";

const successTone: Tone = { type: "sine", frequency: 1200, volume: 0.2, seconds: 0.09 };
const errorTone: Tone = { type: "sawtooth", frequency: 320, volume: 0.15, seconds: 0.22 };

let output: AudioContext | undefined;

/** The short tone by which a cashier hears, without looking, whether a scan was accepted. */
export function scanBeep(kind: "success" | "error" = "success"): void {
  try {
    if (!output || output.state === "closed") output = new AudioContext();
    if (output.state === "suspended") output.resume().catch(() => {});
    playTone(output, kind === "success" ? successTone : errorTone);
  } catch {
    // A device without sound.
  }
}
