import {
  AudioModule,
  createAudioPlayer,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio'
import { Platform } from 'react-native'

/** An m4a file on this phone. */
export type Recorded = { uri: string; seconds: number }

export type Recording = {
  /** How long it is by now. */
  seconds: () => number
  /** Ends it. Null: there is nothing to hear. */
  stop: () => Promise<Recorded | null>
  /** Ends it and throws it away, as when its screen is left: the microphone must not stay on. */
  cancel: () => Promise<void>
}

export type Heard = { isPlaying: boolean; at: number; length: number; finished: boolean; failed: boolean }

export type Player = {
  /** Plays a file of this phone or an address, from its beginning. */
  play: (uri: string) => void
  pause: () => void
  /** Goes on where it was paused. */
  resume: () => void
  seek: (seconds: number) => void
  /** How fast it speaks, at the same pitch. It holds for what is played later, too. */
  setRate: (rate: number) => void
  close: () => void
}

const {
  ios,
  android,
  web: _web,
  ...common
} = RecordingPresets.HIGH_QUALITY as Required<typeof RecordingPresets.HIGH_QUALITY>

/** While it is allowed, iPhones play through the earpiece. */
const allowRecording = (allowsRecording: boolean) => setAudioModeAsync({ allowsRecording, playsInSilentMode: true })

/** Begins to record; 'denied' when the app may not use the microphone. Rejects when it can't be opened. */
export async function record(): Promise<Recording | 'denied'> {
  const { granted } = await requestRecordingPermissionsAsync()
  if (!granted) return 'denied'
  await allowRecording(true)
  const recorder = new AudioModule.AudioRecorder({ ...common, ...(Platform.OS === 'ios' ? ios : android) })
  const end = async () => {
    recorder.release()
    await allowRecording(false).catch(() => {})
  }
  try {
    await recorder.prepareToRecordAsync()
    recorder.record()
  } catch (error) {
    await end()
    throw error
  }
  const stop = async () => {
    const seconds = recorder.currentTime
    try {
      await recorder.stop()
      return recorder.uri && seconds > 0 ? { uri: recorder.uri, seconds } : null
    } finally {
      await end()
    }
  }
  return { seconds: () => recorder.currentTime, stop, cancel: async () => void (await stop().catch(() => null)) }
}

/** One voice at a time. `tell` hears a few times a second how far it is, and once that it has finished. */
export function openPlayer(tell: (heard: Heard) => void): Player {
  const player = createAudioPlayer(null, { updateInterval: 250 })
  let speed = 1
  player.addListener('playbackStatusUpdate', (status) =>
    tell({
      isPlaying: status.playing,
      at: status.currentTime,
      length: status.duration,
      finished: status.didJustFinish,
      failed: !!status.error,
    }),
  )
  return {
    play(uri) {
      player.replace({ uri })
      player.setPlaybackRate(speed, 'high')
      player.play()
    },
    pause: () => player.pause(),
    resume: () => player.play(),
    seek: (seconds) => void player.seekTo(seconds).catch(() => {}),
    setRate(rate) {
      speed = rate
      player.setPlaybackRate(rate, 'high')
    },
    close: () => player.remove(),
  }
}
