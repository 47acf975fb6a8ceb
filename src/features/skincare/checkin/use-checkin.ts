import { useEffect, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { lastDone } from '@/core/date-words'
import { shiftDay } from '@/core/days'
import { useAction } from '@/ui/screen-kit'
import { holdsLine } from '../both-lines'
import { checkinNote, loadCheckins, saveFeel, saveLine as storeLine, takeBackCheckin } from '../checkins-store'
import type { SkinCheckin } from '../records'
import { type Around, useTaps } from './use-taps'

/** The check-ins of the last seven days. */
export const useSkinWeek = (uid: string, today: string) =>
  useLoad(
    uid ? `skin-week:${uid}:${today}` : null,
    () => loadCheckins(uid, shiftDay(today, -6), today),
    ['skin_checkins'],
    'skin-week',
  )

export type SkinWeek = ReturnType<typeof useSkinWeek>

/**
 * The line that is typed, and on which day; null while nobody has typed. `seen` is the stored one that it began with, and what
 * was sent since and may have arrived.
 */
type Line = { note: string | null; seen: (string | null)[]; day: string | null }
const NO_LINE: Line = { note: null, seen: [], day: null }

/** A line that its own day holds by now isn't the next day's, even if nobody heard that it was saved. */
function isStoredLine({ note, day }: Line, today: string, days: readonly SkinCheckin[]): boolean {
  if (note === null) return false
  const stored = days.find(({ localDate }) => localDate === day)?.note ?? ''
  if (day === today) return note !== '' && note === stored
  const line = checkinNote(note)
  return line === null || holdsLine(stored, line)
}

/** The day before its first face, for "Undo". */
type Before = { day: string; stored: SkinCheckin | null }

/** Today's check-in: faces and words are stored with a tap, the line with "Save". `asked`: a link wants it open. */
export function useCheckin(uid: string, today: string, week: SkinWeek, asked: boolean) {
  const days = week.data?.state === 'ready' ? week.data.value : []
  const stored = days.find(({ localDate }) => localDate === today) ?? null

  const put = (row: SkinCheckin) =>
    week.change((shown) =>
      withValue(shown, (rows) => [row, ...rows.filter(({ localDate }) => localDate !== row.localDate)]),
    )
  const taps = useTaps(uid, today, put)
  const key = `wendlow:skin:checkin:draft:${uid}`
  const [saving, undoes] = [useAction({ form: key }), useAction()]
  // A line that wasn't saved in the evening is still there in the morning.
  const line = useDraft(key, NO_LINE)
  const [before, setBefore] = useState<Before | null>(null)
  const [takenBackOn, setTakenBackOn] = useState<string | null>(null)
  const [opened, setOpened] = useState({ asked, on: asked ? today : null })
  if (opened.asked !== asked) setOpened({ asked, on: asked ? today : opened.on })
  const open = (on: string | null) => setOpened({ asked, on })

  const shown: SkinCheckin | null = stored && {
    ...stored,
    feel: taps.wanted.feel ?? stored.feel,
    tags: taps.wanted.tags ?? stored.tags,
    factors: taps.wanted.factors ?? stored.factors,
  }
  const { drop } = line
  const isKept = isStoredLine(line.value, today, days)
  const typed = isKept ? null : line.value.note
  useEffect(() => {
    if (isKept) void drop()
  }, [isKept, drop])
  const isNewLine = typed !== null && checkinNote(typed) !== (stored?.note ?? null)
  const undoing = undoes.busy !== null

  /** What was said of other words stays: somebody taps one after another. */
  function beginTap() {
    saving.say(null)
    undoes.say(null)
    setTakenBackOn(null)
  }

  function begin() {
    beginTap()
    taps.clear()
  }

  async function pickFeel(feel: number) {
    if (undoing) return
    beginTap()
    open(today)
    // What an undo brings back is read before the face is written, where the day isn't known yet.
    const dayBefore = week.fresh ? null : taps.inTurn(() => loadCheckins(uid, today, today))
    if (!(await taps.tap('feel', feel, {}))) return
    const read = await dayBefore
    if (read && read.state !== 'ready') return
    setBefore((now) => (now?.day === today ? now : { day: today, stored: read ? (read.value[0] ?? null) : stored }))
  }

  async function toggle(part: Around, word: string) {
    if (undoing || !shown) return
    beginTap()
    const words = shown[part]
    const next = words.includes(word) ? words.filter((one) => one !== word) : [...words, word]
    if (await taps.tap(part, next, { [part]: words }, word)) setBefore(null)
  }

  function write(note: string) {
    if (saving.error) saving.say(null)
    line.change({ note, day: today, ...(typed === null && { seen: [stored?.note ?? null] }) })
  }

  const saveLine = () => {
    const { seen } = line.value
    const sent = line.change({ seen: [...seen, checkinNote(typed)] })
    begin()
    const save = async () => {
      const saved = await storeLine(uid, today, typed, seen)
      if (saved.state === 'ready') put(saved.value)
      return saved
    }
    return saving.run('line', () => taps.inTurn(save), {
      failed: { otherwise: 'Not saved. Try again.', gone: 'Not saved. Try again.' },
      after: async () => {
        setBefore(null)
        await line.drop(sent)
      },
    })
  }

  const undo = () => {
    if (before?.day !== today || !stored) return
    const { stored: prev } = before
    let isTakenBack = true
    const takeBack = async () => {
      if (prev) return saveFeel(uid, today, prev.feel)
      const gone = await takeBackCheckin(stored.id)
      if (gone.state !== 'failed' || gone.why !== 'taken') return gone
      // Another phone has added words to it: there is nothing to take back any more.
      isTakenBack = false
      return null
    }
    begin()
    return undoes.run('undo', () => taps.inTurn(takeBack), {
      failed: 'Not taken back. Try again.',
      after: async () => {
        setBefore(null)
        if (isTakenBack) {
          setTakenBackOn(today)
          // Nobody sees the face, and words to add to it, once it is gone.
          week.change((shown) =>
            withValue(shown, (rows) =>
              rows.flatMap((row) => (row.localDate !== today ? row : prev ? { ...row, feel: prev.feel } : [])),
            ),
          )
        }
        await week.reload()
      },
    })
  }

  return {
    days: days.map((day) => (shown && day.localDate === today ? { ...day, feel: shown.feel } : day)),
    /** Today's as it shows, null before its first face. */
    shown,
    /** The face that is chosen, also while its first write runs. */
    feel: taps.wanted.feel ?? stored?.feel ?? null,
    isFeelStored: stored !== null && (taps.wanted.feel ?? stored.feel) === stored.feel,
    isOpen: !shown || opened.on === today || isNewLine,
    line: typed ?? stored?.note ?? '',
    hasLine: typed !== null,
    /** When it was typed, if that was on another day: "yesterday". */
    typedOn:
      typed !== null && line.value.day !== null && line.value.day < today ? lastDone(line.value.day, today) : null,
    isNewLine,
    canUndo: before?.day === today && stored !== null,
    takenBack: takenBackOn === today,
    busy: saving.busy ?? undoes.busy,
    error: taps.error ?? saving.error ?? undoes.error,
    pickFeel,
    toggle,
    write,
    saveLine,
    undo,
    edit: () => {
      begin()
      open(today)
    },
    close: () => {
      begin()
      setBefore(null)
      open(null)
    },
    keepAsItWas: async () => {
      begin()
      setBefore(null)
      open(null)
      await line.drop()
    },
  }
}

export type SkinCheckinForm = ReturnType<typeof useCheckin>
