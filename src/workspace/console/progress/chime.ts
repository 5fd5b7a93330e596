const TONES = [
  { hertz: 880, at: 0 },
  { hertz: 1318.5, at: 0.16 },
];
const SILENT = 0.0001; // a gain can rise exponentially from anything but nothing
const LOUD = 0.18;

/** Two tones. A page without sound stays silent. */
export function createChime(): () => void {
  let audio: AudioContext | null = null;
  return () => {
    try {
      audio ??= new AudioContext();
      if (audio.state === "suspended") audio.resume().catch(() => {});
      for (const { hertz, at } of TONES) ring(audio, hertz, audio.currentTime + at);
    } catch {
      // The notice itself still comes.
    }
  };
}

function ring(audio: AudioContext, hertz: number, start: number): void {
  const tone = new OscillatorNode(audio, { frequency: hertz });
  const volume = new GainNode(audio, { gain: SILENT });
  volume.gain.setValueAtTime(SILENT, start);
  volume.gain.exponentialRampToValueAtTime(LOUD, start + 0.02);
  volume.gain.exponentialRampToValueAtTime(SILENT, start + 0.5);
  tone.connect(volume).connect(audio.destination);
  tone.start(start);
  tone.stop(start + 0.55);
}
