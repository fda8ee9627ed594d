/*
 * Plays two short melodies through one audio context, which is opened on creation and held until
 * `close`. Browsers may keep that context suspended until the user acts, so callers watch `state`,
 * call `resume` from a tap, and learn from the result of `beep` whether it was played.
 */
import { playTone, type Tone } from "#app/host/playTone";

export type BeeperState = "running" | "suspended" | "unsupported";

const note = (frequency: number, seconds: number): Tone => ({
  type: "sine",
  frequency,
  volume: 0.25,
  seconds,
});

const melodies = {
  order: [note(880, 0.16), note(1175, 0.16)],
  void: [note(440, 0.28), note(330, 0.28)],
};

export interface KitchenBeeper {
  readonly state: () => BeeperState;
  /** Only a tap may start the sound of a page that was just opened. */
  readonly resume: () => Promise<void>;
  /** Answers whether it could be heard. */
  readonly beep: (kind: keyof typeof melodies) => boolean;
  readonly close: () => void;
}

export function createKitchenBeeper(onStateChange: () => void): KitchenBeeper {
  const audio = openAudio();
  audio?.addEventListener("statechange", onStateChange);
  return {
    state: () => {
      if (!audio) return "unsupported";
      // Whatever isn't running counts as suspended, a closed context included.
      return audio.state === "running" ? "running" : "suspended";
    },
    resume: async () => {
      await audio?.resume().catch(() => {});
    },
    beep(kind) {
      if (audio?.state !== "running") return false;
      // Both tones are scheduled at once, so the second needs an offset: 0.16 s for an order, 0.28
      // s for a void. Without it they would sound together.
      let delay = 0;
      for (const tone of melodies[kind]) {
        playTone(audio, tone, delay);
        delay += tone.seconds;
      }
      return true;
    },
    close: () => {
      // The listener goes first, because closing changes the state and would call `onStateChange`
      // once more.
      audio?.removeEventListener("statechange", onStateChange);
      audio?.close().catch(() => {});
    },
  };
}

function openAudio(): AudioContext | null {
  // The constructor throws where the browser has no such class or can't open a context. Null then
  // stands for "unsupported", and the other methods do nothing.
  try {
    return new AudioContext();
  } catch {
    return null;
  }
}
