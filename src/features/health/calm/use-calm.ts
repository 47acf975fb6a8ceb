import { usePreventRemove } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { uuidv4 } from '@/core/ids'
import { onAppState } from '@/platform/app-state'
import { keepAwake } from '@/platform/awake'
import { showDialog } from '@/platform/dialog'
import { success, warn } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { logCalm, takeBackCalm } from '../quick-workout'

/** What is shorter leaves no trace. */
const LEAST_S = 30

type Running = { label: string; startedAt: number; total: number }
/** A session that has ended. It ended when its time was up, however late the phone noticed. */
type Ended = { id: string; label: string; startedAt: number; seconds: number }

const UNSAVED = 'The last session has not saved yet. Save it again, or let it go first.'

const secondsOf = ({ startedAt, total }: Running) =>
  Math.min(total, Math.max(0, Math.floor((Date.now() - startedAt) / 1000)))

/** A timed session of quiet, and its place on today's page. Nobody leaves it by accident. */
export function useCalm(uid: string) {
  const action = useAction()
  const [running, setRunning] = useState<Running | null>(null)
  const [seconds, setSeconds] = useState(0)
  const [unsaved, setUnsaved] = useState<Ended | null>(null)
  const [kept, setKept] = useState<string | null>(null)
  /** Whoever takes the session ends it: the clock, a button or the question at the door, but only one of them. */
  const session = useRef<Running | null>(null)
  const saving = useRef<Promise<boolean> | null>(null)
  const leaving = useRef<object | null>(null)

  function begin(label: string, minutes: number) {
    if (unsaved) {
      warn()
      return action.say(UNSAVED)
    }
    session.current = { label, startedAt: Date.now(), total: minutes * 60 }
    action.say(null)
    setKept(null)
    setSeconds(0)
    setRunning(session.current)
  }

  function stop(): Ended | null {
    const ended = session.current
    session.current = null
    setRunning(null)
    if (!ended || secondsOf(ended) < LEAST_S) return null
    return { id: uuidv4(), label: ended.label, startedAt: ended.startedAt, seconds: secondsOf(ended) }
  }

  function save(ended: Ended | null): Promise<boolean> {
    if (!ended) return Promise.resolve(true)
    const { id, label, startedAt, seconds: length } = ended
    setUnsaved(ended)
    const end = new Date(startedAt + length * 1000)
    saving.current = action.run('save', () => logCalm(uid, label, length, new Date(startedAt), end, id), {
      after: () => {
        setUnsaved(null)
        setKept(`Kept on today's page: ${label}, ${Math.max(1, Math.round(length / 60))} min.`)
      },
    })
    return saving.current
  }

  const tick = useEffectEvent(() => {
    if (!session.current) return
    setSeconds(secondsOf(session.current))
    if (secondsOf(session.current) < session.current.total) return
    success()
    void save(stop())
  })

  // Each whole second since the start. A phone that slept has missed some, and looks when it is woken.
  useEffect(() => {
    if (!running) return
    let timer: ReturnType<typeof setTimeout>
    const next = () => {
      clearTimeout(timer)
      tick()
      timer = setTimeout(next, 1000 - ((Date.now() - running.startedAt) % 1000))
    }
    next()
    const forget = onAppState((state) => state === 'active' && next())
    const letSleep = keepAwake()
    return () => {
      clearTimeout(timer)
      forget()
      letSleep()
    }
  }, [running])

  /**
   * Leaves once it is saved, and once only, however often "Back" is pressed meanwhile. Answers false where it wasn't saved, and
   * somebody still wants to leave.
   */
  async function leaveSaved(saved: Promise<boolean> | null, leave: () => void): Promise<boolean> {
    const mine = {}
    leaving.current = mine
    const isSaved = (await saved) === true
    if (leaving.current !== mine) return true
    leaving.current = null
    if (isSaved) leave()
    return isSaved
  }

  function letGo() {
    if (unsaved) void takeBackCalm(uid, unsaved.id)
    setUnsaved(null)
  }

  function askRunning(asked: Running, leave: () => void) {
    const isKept = secondsOf(asked) >= LEAST_S
    // Its time may have run out under the question.
    const keep = () => leaveSaved(session.current ? save(stop()) : saving.current, leave)
    const drop = () => {
      stop()
      leave()
    }
    showDialog({
      title: 'End this session?',
      message: isKept ? "You can keep it on today's page." : 'It is under half a minute, so nothing is kept.',
      buttons: [
        { text: 'Keep going', style: 'cancel' },
        ...(isKept ? [{ text: 'End and keep it', onPress: () => void keep() }] : []),
        { text: 'Leave', style: 'destructive', onPress: drop },
      ],
    })
  }

  usePreventRemove(running !== null || unsaved !== null, async ({ repeat }) => {
    if (session.current) return askRunning(session.current, repeat)
    // It is being saved just now.
    if (leaving.current || (await leaveSaved(saving.current, repeat))) return
    showDialog({
      title: 'This session has not saved',
      message: 'If you leave now it is not kept.',
      buttons: [
        { text: 'Stay', style: 'cancel' },
        {
          text: 'Leave without it',
          style: 'destructive',
          onPress: () => {
            letGo()
            repeat()
          },
        },
      ],
    })
  })

  return {
    running,
    /** Whole seconds since the start. */
    seconds,
    kept,
    error: action.error,
    saving: action.busy !== null,
    /** It couldn't be saved, and waits for what the person wants. */
    waits: unsaved !== null && action.busy === null,
    begin,
    end: () => void save(stop()),
    saveAgain: () => void save(unsaved),
    letGo: () => {
      letGo()
      action.say(null)
    },
    forgetKept: () => setKept(null),
    /** Whoever goes on choosing wants to leave no more. */
    stay: () => {
      leaving.current = null
    },
  }
}
