import { useNavigation, usePreventRemove } from 'expo-router'
import { useEffect, useSyncExternalStore } from 'react'
import { showDialog } from '@/platform/dialog'
import { type LiveWalk, walkOf } from './live-walk'

/** The person's walk, for the screen that measures it. Nobody leaves it by accident. */
export function useWalk(uid: string) {
  const walk = walkOf(uid)
  const state = useSyncExternalStore(walk.subscribe, walk.state, walk.state)
  useEffect(() => walk.open(), [walk])

  const screen = useNavigation()
  // A save goes on without the screen, and what it can't store stays on the phone.
  const holds = state.status === 'running' || (state.status === 'idle' && state.unsaved !== null)
  usePreventRemove(holds, ({ repeat }) => {
    // Whoever has gone on by now, while it was being saved, isn't led away from there.
    const leave = () => void (screen.isFocused() && repeat())
    if (walk.state().status === 'running') askRunning(walk, leave)
    else askUnsaved(walk, leave)
  })
  return { walk, state }
}

/** Whether a walk that has ended waits to be saved, as after the phone ended the app. */
export function useWaitingWalk(uid: string): boolean {
  const walk = walkOf(uid)
  const waits = () => walk.state().unsaved !== null
  useEffect(() => walk.read(), [walk])
  return useSyncExternalStore(walk.subscribe, waits, waits)
}

function askRunning(walk: LiveWalk, leave: () => void) {
  const saveAndLeave = async () => {
    if (await walk.finish()) leave()
  }
  showDialog({
    title: 'End this walk?',
    message: 'Leaving stops the tracking.',
    buttons: [
      { text: 'Keep walking', style: 'cancel' },
      { text: 'Discard', style: 'destructive', onPress: () => discard(walk, leave) },
      { text: 'Save and leave', onPress: () => void saveAndLeave() },
    ],
  })
}

function askUnsaved(walk: LiveWalk, leave: () => void) {
  showDialog({
    title: 'This walk has not saved',
    message: 'It stays on this phone, and you can save it here later.',
    buttons: [
      { text: 'Stay', style: 'cancel' },
      { text: 'Discard', style: 'destructive', onPress: () => discard(walk, leave) },
      { text: 'Save it later', onPress: leave },
    ],
  })
}

function discard(walk: LiveWalk, leave: () => void) {
  walk.discard()
  leave()
}
