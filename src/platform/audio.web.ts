import type { Heard, Player, Recorded, Recording } from './audio'
import { pictureAddress } from './files'
import { fallSilent, letSpeak } from './one-voice'

export type { Heard, Player, Recorded, Recording }

/** What the file's name will say, best in the form that phones write. A browser that can't chooses by itself. */
const TYPES = ['audio/mp4;codecs=mp4a.40.2', 'audio/mp4']

export async function record(how: 'clear' | 'small' = 'clear'): Promise<Recording | 'denied'> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true }).catch((error: DOMException) => {
    if (error.name === 'NotAllowedError') return 'denied' as const
    throw error
  })
  if (microphone === 'denied') return microphone
  letSpeak(null)

  const recorder = new MediaRecorder(microphone, {
    mimeType: TYPES.find((type) => MediaRecorder.isTypeSupported(type)),
    ...(how === 'small' && { audioBitsPerSecond: 32_000 }),
  })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => void pieces.push(data)
  const from = performance.now()
  let until: number | undefined
  const ended = new Promise<void>((done) => {
    // Also when the microphone is unplugged.
    recorder.onstop = () => {
      until ??= performance.now()
      for (const track of microphone.getTracks()) track.stop()
      done()
    }
  })
  const seconds = () => ((until ?? performance.now()) - from) / 1000
  recorder.start()

  let ending: Promise<Recorded | null> | undefined
  const finish = async () => {
    until ??= performance.now()
    if (recorder.state !== 'inactive') recorder.stop()
    await ended
    const sound = new Blob(pieces, { type: recorder.mimeType })
    return sound.size > 0 ? { uri: URL.createObjectURL(sound), seconds: seconds() } : null
  }
  const stop = () => {
    ending ??= finish()
    return ending
  }
  const cancel = async () => {
    if (ending) return
    const recorded = await stop()
    if (recorded) URL.revokeObjectURL(recorded.uri)
  }
  return { seconds, stop, cancel }
}

export function openPlayer(tell: (heard: Heard) => void): Player {
  const sound = new Audio()
  let speed = 1
  let wanted = ''
  let isOpen = true
  const say = (also: Partial<Heard> = {}) =>
    isOpen &&
    tell({
      isPlaying: !sound.paused && !sound.ended,
      at: sound.currentTime,
      // A browser's own recordings don't know their length before they were played once.
      length: Number.isFinite(sound.duration) ? sound.duration : 0,
      finished: false,
      failed: false,
      unreadable: false,
      ...also,
    })
  for (const event of ['play', 'pause', 'timeupdate', 'durationchange']) sound.addEventListener(event, () => say())
  sound.addEventListener('ended', () => say({ finished: true }))

  const start = () => {
    letSpeak(sound)
    sound.playbackRate = speed
    // Interrupted by the next one, it hasn't failed.
    sound.play().catch(({ name }: DOMException) => {
      if (name !== 'AbortError') say({ isPlaying: false, failed: true, unreadable: name === 'NotSupportedError' })
    })
  }
  return {
    play(uri) {
      wanted = uri
      const begin = (address: string) => {
        if (wanted !== uri) return
        sound.src = address
        start()
      }
      // A browser plays only in the moment of a press, so what it can open itself doesn't wait.
      if (!uri.startsWith('wendlow-files:')) return begin(uri)
      void pictureAddress(uri).then(begin, () => wanted === uri && say({ isPlaying: false, failed: true }))
    },
    pause: () => sound.pause(),
    resume: start,
    seek: (seconds) => {
      sound.currentTime = seconds
    },
    setRate(rate) {
      speed = rate
      sound.playbackRate = rate
    },
    close() {
      isOpen = false
      wanted = ''
      fallSilent(sound)
      sound.pause()
      sound.removeAttribute('src')
    },
  }
}
