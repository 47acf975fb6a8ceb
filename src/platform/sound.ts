import { createAudioPlayer } from 'expo-audio'

export type Chime = { ring: () => void; close: () => void }

/** Makes the chime ready, which takes a phone a moment. It sounds as the app's media do: also while the phone is silent. */
export function openChime(): Chime {
  const player = createAudioPlayer(require('../../assets/sounds/timer-chime.wav'))
  return {
    ring: () => {
      const play = () => player.play()
      void player
        .seekTo(0)
        .then(play, play)
        .catch(() => {})
    },
    close: () => player.release(),
  }
}
