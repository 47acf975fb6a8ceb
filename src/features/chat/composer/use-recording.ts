import { useNavigation } from 'expo-router'
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useVisit } from '@/core/use-visit'
import { onAppState } from '@/platform/app-state'
import { type Recorded, type Recording, record } from '@/platform/audio'
import { deleteFile } from '@/platform/files'
import { tap, warn } from '@/ui/haptics'
import { stopVoice } from '../message/voice'

/** `said` is a recording that has ended by itself, since the person left the chat or the app. */
type State = { recording: Recording; said: Recorded | null }

/** Whoever goes back sooner has said nothing. */
const SHORTEST_S = 1

/**
 * A voice message while it is being spoken. The microphone never stays on behind another screen: what was said until then
 * waits to be sent or thrown away. `onLeft` takes it where its chat is closed.
 */
export function useRecording(say: (problem: string | null) => void, onLeft: (uri: string) => unknown) {
  const screen = useNavigation()
  const [state, setState] = useState<State | null>(null)
  const now = useRef<Recording | 'opening' | null>(null)

  const halt = useCallback(async () => {
    const recording = now.current
    if (!recording || recording === 'opening') return
    const said = await recording.stop().catch(() => null)
    if (now.current !== recording) return
    now.current = said ? recording : null
    setState(said && { recording, said })
  }, [])
  useVisit(useCallback(() => () => void halt(), [halt]))
  const leave = useEffectEvent(async (recording: Recording) => {
    const said = await recording.stop().catch(() => null)
    if (said && said.seconds >= SHORTEST_S) onLeft(said.uri)
    else if (said) await deleteFile(said.uri).catch(() => {})
  })
  useEffect(() => {
    const stop = onAppState((app) => app === 'background' && void halt())
    return () => {
      stop()
      const recording = now.current
      now.current = null
      if (recording && recording !== 'opening') void leave(recording)
    }
  }, [halt])

  const start = async () => {
    if (now.current) return
    now.current = 'opening'
    say(null)
    stopVoice()
    const recording = await record().catch(() => null)
    const isHere = now.current === 'opening' && screen.isFocused()
    if (now.current === 'opening') now.current = null
    if (!recording || recording === 'denied') {
      warn()
      return say(recording ? 'Microphone access denied' : "Couldn't start recording")
    }
    // Whoever was asked for the microphone may have gone on meanwhile.
    if (!isHere) return recording.cancel()
    now.current = recording
    tap()
    setState({ recording, said: null })
  }
  /** Ends it, and answers where it lies. */
  const finish = async (): Promise<string | null> => {
    const recording = now.current
    if (!recording || recording === 'opening') return null
    now.current = null
    setState(null)
    const said = await recording.stop().catch(() => null)
    if (said) return said.uri
    warn()
    say('Recording failed')
    return null
  }
  const cancel = () => {
    const recording = now.current
    now.current = null
    setState(null)
    if (recording && recording !== 'opening') void throwAway(recording)
  }
  return { current: state, start, finish, cancel, halt }
}

async function throwAway(recording: Recording) {
  const said = await recording.stop().catch(() => null)
  if (said) await deleteFile(said.uri).catch(() => {})
}
