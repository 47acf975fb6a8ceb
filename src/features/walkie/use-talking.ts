import { useCallback, useEffect, useRef, useState } from 'react'
import { useVisit } from '@/core/use-visit'
import { onAppState } from '@/platform/app-state'
import { type Recorded, type Recording, record } from '@/platform/audio'
import { deleteFile } from '@/platform/files'
import { bump, warn } from '@/ui/haptics'
import type { NotePlayer } from './note-player'
import { LONGEST_MS, SHORTEST_MS } from './walkie-rules'

/** `isLifted`: the finger left the button before the microphone was open. `isOver`: what was said is on its way. */
type Talk = { recording: Recording | null; isLifted: boolean; isOver: boolean; timer?: ReturnType<typeof setTimeout> }

type Options = {
  player: NotePlayer
  /** Said of what is too short, as the way to talk is another one. */
  tooShort: string
  say: (problem: string | null) => void
  /** Takes what was said. Until it has answered, nobody talks. */
  onSaid: (uri: string, ms: number) => Promise<unknown>
}

/** Somebody's words while they are being spoken. The microphone never stays on behind another screen: what was said is sent. */
export function useTalking({ player, tooShort, say, onSaid }: Options) {
  const now = useRef<Talk | null>(null)
  const [state, setState] = useState<'idle' | 'starting' | 'sending' | Recording>('idle')

  const finish = async (ms: number, recorded: Recorded | null) => {
    player.goOn()
    if (ms < SHORTEST_MS) {
      if (recorded) await deleteFile(recorded.uri).catch(() => {})
      return say(tooShort)
    }
    if (recorded) return onSaid(recorded.uri, ms)
    warn()
    say("Couldn't save that recording.")
  }
  const stop = async () => {
    const talk = now.current
    if (!talk?.recording) return
    const { recording, timer } = talk
    talk.recording = null
    talk.isOver = true
    clearTimeout(timer)
    setState('sending')
    const ms = Math.min(recording.seconds() * 1000, LONGEST_MS)
    const recorded = await recording.stop().catch(() => null)
    await finish(ms, recorded)
    now.current = null
    setState('idle')
  }
  const start = async () => {
    if (now.current) return
    const talk: Talk = { recording: null, isLifted: false, isOver: false }
    now.current = talk
    setState('starting')
    say(null)
    player.hold()
    const recording = await record('small').catch(() => null)
    // The screen was left while the microphone was asked for.
    if (now.current !== talk) {
      if (recording !== 'denied') await recording?.cancel()
      if (now.current) return
      setState('idle')
      return player.goOn()
    }
    if (!recording || recording === 'denied') {
      now.current = null
      setState('idle')
      player.goOn()
      warn()
      return say(recording ? 'Allow the microphone to send walkie notes.' : "Couldn't start recording.")
    }
    talk.recording = recording
    talk.timer = setTimeout(() => void latest.current.stop(), LONGEST_MS)
    bump()
    setState(recording)
    if (talk.isLifted) void latest.current.stop()
  }

  const latest = useRef({ stop })
  useEffect(() => {
    latest.current = { stop }
  })
  const leave = useCallback(() => {
    if (now.current && !now.current.recording && !now.current.isOver) now.current = null
    void latest.current.stop()
  }, [])
  useVisit(useCallback(() => leave, [leave]))
  useEffect(() => onAppState((app) => app === 'background' && void latest.current.stop()), [])

  return {
    state,
    start: () => void start(),
    stop: () => void stop(),
    /** The finger has left the button. */
    lift() {
      if (now.current) now.current.isLifted = true
      void stop()
    },
    leave,
  }
}
