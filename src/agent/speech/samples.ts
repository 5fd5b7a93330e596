/** What the speech reader takes. */
const RATE = 16_000;

/** A recording as samples: one channel, 16,000 a second. */
export async function toSamples(recording: Blob): Promise<Float32Array> {
  const decoder = new AudioContext();
  try {
    const heard = await decoder.decodeAudioData(await recording.arrayBuffer());
    const offline = new OfflineAudioContext(1, Math.max(1, Math.ceil(heard.duration * RATE)), RATE);
    const source = offline.createBufferSource();
    source.buffer = heard;
    source.connect(offline.destination);
    source.start();
    return (await offline.startRendering()).getChannelData(0).slice();
  } finally {
    decoder.close().catch(() => {}); // it is done with either way
  }
}
