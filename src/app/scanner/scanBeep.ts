interface Tone {
  readonly type: OscillatorType;
  readonly frequency: number;
  readonly volume: number;
  readonly seconds: number;
}

const successTone: Tone = { type: "sine", frequency: 1200, volume: 0.2, seconds: 0.09 };
const errorTone: Tone = { type: "sawtooth", frequency: 320, volume: 0.15, seconds: 0.22 };

let output: AudioContext | undefined;

/** The short tone by which a cashier hears, without looking, whether a scan was accepted. */
export function scanBeep(kind: "success" | "error" = "success"): void {
  try {
    if (!output || output.state === "closed") output = new AudioContext();
    if (output.state === "suspended") output.resume().catch(() => {});
    play(output, kind === "success" ? successTone : errorTone);
  } catch {
    // A device without sound.
  }
}

function play(audio: AudioContext, { type, frequency, volume, seconds }: Tone): void {
  const oscillator = audio.createOscillator();
  const gain = audio.createGain();
  const start = audio.currentTime;
  oscillator.type = type;
  oscillator.frequency.value = frequency;
  gain.gain.setValueAtTime(volume, start);
  gain.gain.exponentialRampToValueAtTime(0.001, start + seconds);
  oscillator.connect(gain).connect(audio.destination);
  oscillator.start(start);
  oscillator.stop(start + seconds);
}
