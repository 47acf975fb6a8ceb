import { useEffect, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { makeMutable, useAnimatedStyle, withTiming } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { withinOurs } from '@/core/cut-text'
import { type Failed, failed } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { sentAgain } from '@/core/data/last-press'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { t } from '@/core/look/texts'
import { useKeyboardHeight } from '@/platform/keyboard'
import { isReadAloud, readingTime } from '@/platform/reading-time'
import { tap, warn } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'
import { ShowerLayer } from './bursts'
import { keptLift } from './kept-lift'
import { DUR, EASE, TRAVEL, timing } from './tokens'

export type ToastOptions = {
  text: string
  /**
   * Takes back what was done. Where that fails it answers so, or throws, and is offered again. So it must bear being run
   * twice: the first time may have done it all, and only the answer got lost.
   */
  undo?: () => unknown
  ms?: number
}
/** `first` is the id of the one that came up where none was; this one may have taken its place. */
type Note = ToastOptions & { id: number; first: number }

/** How high the note and the celebration card stand above the bottom safe area, clear of the tab bar. */
export const ABOVE_TABS = 76

/** How much higher they stand while the keyboard is up. */
export function overKeyboard(height: number): number {
  'worklet'
  return Math.max(0, height + 14 - ABOVE_TABS)
}

let note: Note | null = null
let lastId = 0
let takenBack = 0
/** How often somebody has left this phone. */
let leavings = 0
let timer: ReturnType<typeof setTimeout> | undefined
const shown = makeMutable(0)

/** The places that can show the note, the topmost last: an open sheet lies over the app and its host. */
let layers: object[] = []
const listeners = new Set<() => void>()

const changed = () => {
  for (const listener of listeners) listener()
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function clear() {
  note = null
  changed()
}

function hide() {
  clearTimeout(timer)
  shown.set(withTiming(0, timing(DUR.quick, EASE.in)))
  timer = setTimeout(clear, DUR.quick + 20)
}

/** What is longer than this can't be taken in at a glance, and stays until a slow reader has come to its end. */
const GLANCE = 40
const MS_A_LETTER = 65

/** As long as the phone's owner has set. What can be taken back stays while the screen is read aloud. */
async function hideInTime({ id, text, undo, ms = undo ? 4500 : 2600 }: Note) {
  const time = await readingTime(text.length > GLANCE ? Math.max(ms, text.length * MS_A_LETTER) : ms)
  do await new Promise((done) => setTimeout(done, time))
  while (note?.id === id && undo && (await isReadAloud()))
  if (note?.id === id) hide()
}

export const toast = {
  /** Shows a short note at the screen's bottom, in place of the one that is there. */
  show({ text, undo, ms }: ToastOptions) {
    if (layers.length === 0) return
    clearTimeout(timer)
    lastId += 1
    note = { text, undo, ms, id: lastId, first: note?.first ?? lastId }
    changed()
    shown.set(withTiming(1, timing(DUR.base)))
    void hideInTime(note)
  },
  /** Whether this can still be taken back there. */
  offers: (undo: () => unknown) => note?.undo === undo,
  /** For what may fail late: shows its note unless its person has left by then, as the next one would take it for theirs. */
  later() {
    const before = leavings
    return (options: ToastOptions) => {
      if (leavings === before) toast.show(options)
    }
  },
  /** Whoever did it has left: the next person reads nothing of theirs, and takes nothing back. */
  leave() {
    leavings += 1
    if (note?.undo) clear()
  },
  /** What it told of was taken back where it was done: the note would be wrong by now. */
  end(undo: () => unknown) {
    if (note?.undo === undo) hide()
  },
}

/** Long enough to find a connection again. */
const AGAIN_MS = 7000

async function takeBack(undo: () => unknown, id: number) {
  // It can still be pressed while it fades away.
  if (takenBack === id) return
  takenBack = id
  const tell = toast.later()
  tap()
  hide()
  // Where only an answer got lost, half of it may be back, and nobody would press once more for the rest.
  const takenOnceMore = sentAgain(async () => {
    const answer = await undo()
    return isFailure(answer) ? answer : { state: 'ready', value: null }
  })
  // What throws doesn't say how far it came.
  const undone = await takenOnceMore.catch(() => failed('offline'))
  if (!isFailure(undone)) return
  warn()
  const text = failureWords(undone, {
    offline: t('toast.undoUnsure'),
    gone: t('toast.undoFailed'),
    otherwise: t('toast.undoFailed'),
  })
  // What is gone can't be brought back by another press.
  tell(undone.why === 'gone' ? { text } : { text, undo, ms: AGAIN_MS })
}

const isFailure = (answer: unknown): answer is Failed => (answer as Failed | undefined)?.state === 'failed'

/** Mounted once, above everything else of the app. */
export function ToastHost() {
  return (
    <>
      <ShowerLayer />
      <ToastLayer />
    </>
  )
}

type LayerProps = { up?: boolean; atTop?: boolean }

/**
 * Shows the note while no later layer is up. A sheet brings its own, as nothing of the app shows above a sheet; there
 * the note stands at the top, clear of the sheet's buttons and the keyboard.
 */
export function ToastLayer({ up = true, atTop = false }: LayerProps) {
  const [me] = useState(() => ({}))

  useEffect(() => {
    if (!up) return
    layers = [...layers, me]
    changed()
    return () => {
      layers = layers.filter((layer) => layer !== me)
      if (layers.length === 0) {
        clearTimeout(timer)
        note = null
        shown.set(0)
      }
      changed()
    }
  }, [up, me])

  const current = useSyncExternalStore(
    subscribe,
    () => (layers.at(-1) === me ? note : null),
    () => null,
  )
  return current && <ToastNote note={current} atTop={atTop} />
}

function ToastNote({ note: { id, text, undo, first }, atTop }: { note: Note; atTop: boolean }) {
  const look = useNotebook()
  const insets = useSafeAreaInsets()
  const keyboard = useKeyboardHeight()
  const isUnseen = useUnseen(id)
  const isAllUnseen = useUnseen(first)
  const place = useAnimatedStyle(() => {
    const hidden = (1 - shown.get()) * TRAVEL.enter
    const lift = keptLift.get() + overKeyboard(keyboard.get())
    return { opacity: shown.get(), transform: [{ translateY: atTop ? -hidden : hidden - lift }] }
  })
  const edge = atTop ? { paddingTop: insets.top + 14 } : { paddingBottom: insets.bottom + ABOVE_TABS }
  return (
    <View style={[styles.layer, { justifyContent: atTop ? 'flex-start' : 'flex-end' }, edge]}>
      <Animated.View
        aria-live="polite"
        style={[
          styles.card,
          look.shadow,
          { backgroundColor: look.sheet, borderColor: look.lineStrong },
          isAllUnseen && styles.unseen,
          place,
        ]}
      >
        <Pressable role="button" onPress={hide} style={[styles.words, isUnseen && styles.unseen]}>
          <Text numberOfLines={4} style={face(look, 'semibold', 14, { lineHeight: 20 })}>
            {withinOurs(text)}
          </Text>
        </Pressable>
        {undo && (
          <Pressable
            role="button"
            hitSlop={10}
            onPress={() => takeBack(undo, id)}
            style={[styles.undo, isUnseen && styles.unseen]}
          >
            <Text style={face(look, 'bold', 14, { lineHeight: 20, color: look.amberText })}>{t('toast.undo')}</Text>
          </Pressable>
        )}
      </Animated.View>
    </View>
  )
}

const UNSEEN_MS = 500

/** Whether the note came within the last half second. A finger may have been on its way by then to what lay there before. */
function useUnseen(id: number): boolean {
  const [seen, setSeen] = useState(0)
  useEffect(() => {
    const timer = setTimeout(() => setSeen(id), UNSEEN_MS)
    return () => clearTimeout(timer)
  }, [id])
  return seen !== id
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    paddingHorizontal: 14,
    pointerEvents: 'box-none',
  },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    width: '100%',
    maxWidth: 560,
    borderWidth: 1,
    borderRadius: 14,
    paddingHorizontal: 16,
  },
  unseen: { pointerEvents: 'none' },
  words: { flex: 1, minHeight: 48, paddingVertical: 12, justifyContent: 'center' },
  undo: { marginLeft: 12, paddingVertical: 4 },
})
