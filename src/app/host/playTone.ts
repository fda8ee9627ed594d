export interface Tone {
  readonly type: OscillatorType;
  readonly frequency: number;
  readonly volume: number;
  readonly seconds: number;
}

export function playTone(audio: AudioContext, tone: Tone, delaySeconds = 0): void {
  const { type, frequency, volume, seconds } = tone;
  const oscillator = audio.createOscillator();
  const gain = audio.createGain();
  const start = audio.currentTime + delaySeconds;
  oscillator.type = type;
  oscillator.frequency.value = frequency;
  gain.gain.setValueAtTime(volume, start);
  gain.gain.exponentialRampToValueAtTime(0.001, start + seconds);
  oscillator.connect(gain).connect(audio.destination);
  oscillator.start(start);
  oscillator.stop(start + seconds);
}
