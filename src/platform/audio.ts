import {
  AudioModule,
  createAudioPlayer,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio'
import { Platform } from 'react-native'
import { deleteFile } from './files'
import { fallSilent, letSpeak } from './one-voice'

/** An m4a file on this phone. */
export type Recorded = { uri: string; seconds: number }

export type Recording = {
  /** How long it is by now. */
  seconds: () => number
  /** Ends it. Null: there is nothing to hear. */
  stop: () => Promise<Recorded | null>
  /** For when its screen is left, since the microphone must not stay on: ends it and throws it away, unless it was stopped. */
  cancel: () => Promise<void>
}

export type Heard = {
  isPlaying: boolean
  at: number
  length: number
  finished: boolean
  failed: boolean
  /** It failed for what it is, or as it couldn't be loaded, and not because nothing may be played just now. */
  unreadable: boolean
}

export type Player = {
  /** Plays a file of this phone or an address, from its beginning. */
  play: (uri: string) => void
  pause: () => void
  /** Goes on where it was paused, and begins anew at its end. */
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
function allowRecording(allowsRecording: boolean) {
  isRecording = allowsRecording
  return setAudioModeAsync({ allowsRecording, playsInSilentMode: true })
}
let isRecording = false

/** A minute of speech in a quarter of a megabyte. */
const SMALL = { sampleRate: 22_050, numberOfChannels: 1, bitRate: 32_000 }

/**
 * Begins to record; 'denied' when the app may not use the microphone. Rejects when it can't be opened. What is "small" is for
 * short words that many people load.
 */
export async function record(how: 'clear' | 'small' = 'clear'): Promise<Recording | 'denied'> {
  const { granted } = await requestRecordingPermissionsAsync()
  if (!granted) return 'denied'
  letSpeak(null)
  await allowRecording(true)
  const recorder = new AudioModule.AudioRecorder({
    ...common,
    ...(how === 'small' && SMALL),
    ...(Platform.OS === 'ios' ? ios : android),
  })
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
  let ending: Promise<Recorded | null> | undefined
  let length = 0
  const finish = async () => {
    length = recorder.currentTime
    try {
      // Where the microphone gave nothing, as when it ends just after it began, the phone's answer has no file.
      const { url } = ((await recorder.stop()) ?? {}) as { url?: string }
      return url && length > 0 ? { uri: url, seconds: length } : null
    } finally {
      await end()
    }
  }
  const stop = () => {
    ending ??= finish()
    return ending
  }
  return {
    // An ended recorder can't be asked any more.
    seconds: () => (ending ? length : recorder.currentTime),
    stop,
    async cancel() {
      if (ending) return
      const recorded = await stop().catch(() => null)
      if (recorded) await deleteFile(recorded.uri).catch(() => {})
    },
  }
}

/** One voice at a time. `tell` hears a few times a second how far it is, and once that it has finished. */
export function openPlayer(tell: (heard: Heard) => void): Player {
  // Voices are heard while the phone is silent, too.
  if (!isRecording) void allowRecording(false).catch(() => {})
  const opened = createAudioPlayer(null, { updateInterval: 250 })
  let player: typeof opened | null = opened
  let speed = 1
  let isOver = false
  opened.addListener('playbackStatusUpdate', (status) => {
    if (status.didJustFinish) isOver = true
    tell({
      isPlaying: status.playing,
      at: status.currentTime,
      length: status.duration,
      finished: status.didJustFinish,
      failed: !!status.error,
      unreadable: !!status.error,
    })
  })
  return {
    play(uri) {
      isOver = false
      letSpeak(player)
      player?.replace({ uri })
      player?.setPlaybackRate(speed, 'high')
      player?.play()
    },
    pause: () => player?.pause(),
    resume() {
      // What has ended stays at its end.
      if (isOver) void player?.seekTo(0).catch(() => {})
      isOver = false
      letSpeak(player)
      player?.play()
    },
    seek(seconds) {
      isOver = false
      void player?.seekTo(seconds).catch(() => {})
    },
    setRate(rate) {
      speed = rate
      player?.setPlaybackRate(rate, 'high')
    },
    close() {
      fallSilent(opened)
      // A phone goes on speaking until a player is let go, and has only so many.
      player?.release()
      player = null
    },
  }
}
