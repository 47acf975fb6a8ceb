import type { Chime } from './sound'

/** The same two tones as in the phone's file. */
const TONES = [
  { hertz: 659.26, at: 0 },
  { hertz: 880, at: 0.28 },
]
/** Nobody needs to hear later that it was time. */
const SOON_MS = 1000

/**
 * The browser's twin. A page makes no sound before somebody has touched it, and Safari lets it begin only during a press: the
 * one that starts the timer will do.
 */
export function openChime(): Chime {
  const sound = new AudioContext()
  const begin = () => sound.resume().catch(() => {})
  document.addEventListener('click', begin, true)

  const play = () => {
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
  }
  return {
    ring: () => {
      const due = Date.now()
      void begin().then(() => Date.now() - due < SOON_MS && play())
    },
    close: () => {
      document.removeEventListener('click', begin, true)
      void sound.close().catch(() => {})
    },
  }
}
