import type { Chime } from './sound'

/** The same two tones as in the phone's file. */
const TONES = [
  { hertz: 659.26, at: 0 },
  { hertz: 880, at: 0.28 },
]

/** The browser's twin. A page makes no sound before somebody has touched it. */
export function openChime(): Chime {
  const sound = new AudioContext()
  return {
    ring: () => {
      void sound.resume()
      for (const { hertz, at } of TONES) {
        const from = sound.currentTime + at
        const loudness = new GainNode(sound, { gain: 0 })
        loudness.gain.setTargetAtTime(0.4, from, 0.003)
        loudness.gain.setTargetAtTime(0, from + 0.02, 0.28)
        const tone = new OscillatorNode(sound, { frequency: hertz })
        tone.connect(loudness).connect(sound.destination)
        tone.start(from)
        tone.stop(from + 1.8)
      }
    },
    close: () => void sound.close().catch(() => {}),
  }
}
