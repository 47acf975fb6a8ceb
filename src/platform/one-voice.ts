type Voice = { pause: () => void }

let speaking: Voice | null = null

/** Two voices never speak at once: whoever begins pauses the one before. With null only the microphone is to be heard. */
export function letSpeak(next: Voice | null) {
  if (speaking !== next) speaking?.pause()
  speaking = next
}

/** For a player that closes. */
export function fallSilent(voice: Voice) {
  if (speaking === voice) speaking = null
}
