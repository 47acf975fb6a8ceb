import { useEffect, useRef, useSyncExternalStore } from 'react'
import { hold, useHeld } from '@/core/data/use-held'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { type CircleTick, tellTicked, tickAndTell, untickAll } from '@/features/circles/habit-ticks'
import { success, tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import {
  asMoney,
  botSays,
  cardsFor,
  HELLO_LINES,
  isBlocked,
  type LogCard,
  type LogDraft,
  type LogMessage,
} from './conversation'
import { type FileResult, fileCheckin, fileMoney, fileWorkout, undoFiled } from './filing'
import {
  correctionWord,
  loadCorrections,
  loadRecentLines,
  rememberCorrection,
  rememberLine,
  withCorrection,
} from './kept-lines'
import type { MoneySetup } from './money-setup'
import type { CategoryCorrections } from './read-clause'
import { parseLines } from './read-line'
import { monthLines, weekLines } from './summaries'

type Facts = { uid: string; setup: MoneySetup | undefined; checkins: 'on' | 'off' | 'error' | undefined }

const HELLO: LogMessage = { id: 'hello', role: 'bot', lines: HELLO_LINES }
const NO_NUMBERS = "Couldn't load your numbers. Try again."
const NOT_BACK = "Couldn't take it back. It is still there in Log by typing."

const isTakenBack = ({ state }: LogCard) => state === 'undone' || state === 'ignored'

type Workout = Extract<LogDraft, { kind: 'workout' }>
/** Which habits of circles it ticks. */
const sourceOf = ({ activity }: Workout) => (activity === 'walk' ? 'walk' : 'workout')
const ticksLike = ({ state, draft }: LogCard, other: LogDraft) =>
  state === 'saved' &&
  draft.kind === 'workout' &&
  other.kind === 'workout' &&
  draft.date === other.date &&
  sourceOf(draft) === sourceOf(other)

/** What was said, and what stands on the cards. */
function openTalk() {
  let messages: readonly LogMessage[] = [HELLO]
  let recent: readonly string[] = []
  const listeners = new Set<() => void>()
  const unseen: (() => void)[] = []
  return {
    /** The answers that cards wait for, or have got: the one that was saved last stands last. */
    filings: new Map<string, Promise<FileResult>>(),
    /** Cards that are taken back as soon as they have their answer. */
    toUndo: new Set<string>(),
    /** What workouts have ticked, by their cards. */
    ticks: new Map<string, CircleTick[]>(),
    /** As it is now, also for presses and answers that come between two drawings. */
    messages: () => messages,
    show(next: readonly LogMessage[]) {
      messages = next
      for (const listener of listeners) listener()
    },
    /** The last lines, also those that were saved while somebody was away and came back. */
    recent: () => recent,
    showRecent(next: readonly string[]) {
      recent = next
      for (const listener of listeners) listener()
    },
    subscribe(listener: () => void) {
      listeners.add(listener)
      for (const letGo of unseen.splice(0)) letGo()
      return () => void listeners.delete(listener)
    },
    isSeen: () => listeners.size > 0,
    /** Lets go of it once somebody has come back to it. */
    keepFor: (letGo: () => void) => void unseen.push(letGo),
  }
}

/**
 * The talk with the logging bot, which lasts while its screen is open, or until that has shown what couldn't be saved. What was
 * filed outlasts it.
 */
export function useConversation({ uid, setup, checkins }: Facts, onMore: () => void) {
  const name = `logbook ${uid}`
  const talk = useHeld(name, openTalk)
  const messages = useSyncExternalStore(talk.subscribe, talk.messages, talk.messages)
  const recent = useSyncExternalStore(talk.subscribe, talk.recent, talk.recent)
  const corrections = useRef<CategoryCorrections>([])

  useEffect(() => {
    let open = true
    loadCorrections(uid).then((known) => {
      if (open) corrections.current = known
    })
    loadRecentLines(uid).then(talk.showRecent)
    return () => {
      open = false
      // What was typed and not saved yet can be sent again with a tap.
      for (const one of talk.messages()) {
        if (one.role === 'draft' && one.state === 'open') void rememberLine(uid, one.source)
      }
      // It may have arrived all the same. Only from its own card it is the same thing once more.
      if (talk.messages().some((one) => one.role === 'draft' && one.state === 'open' && one.tried))
        talk.keepFor(hold(name, talk))
    }
  }, [uid, talk, name])

  const push = (...more: LogMessage[]) => {
    talk.show([...talk.messages(), ...more])
    onMore()
  }
  const patch = (id: string, changes: Partial<LogCard>) =>
    talk.show(talk.messages().map((one) => (one.id === id && one.role === 'draft' ? { ...one, ...changes } : one)))
  const cardOf = (id: string) => {
    const card = talk.messages().find((one) => one.id === id)
    return card?.role === 'draft' ? card : null
  }
  /** What is being saved stays as it was sent. */
  const isOpen = (id: string) => cardOf(id)?.state === 'open'
  const redraft = (id: string, draft: LogDraft) => isOpen(id) && patch(id, { draft, error: null, picking: null })

  const showWeek = async () =>
    push(botSays(...((await weekLines(uid)) ?? ["Couldn't load your week. Write /week to try again."])))

  const send = async (typed: string) => {
    const text = typed.trim()
    if (text === '' || !uid) return
    const mine: LogMessage = { id: uuidv4(), role: 'me', text }
    const currency = setup?.state === 'ready' ? setup.currency : null
    const items = parseLines(text, new Date(), corrections.current, currency)
    const [first] = items
    if (first?.kind !== 'command') {
      push(mine, ...cardsFor(items, text))
      return
    }
    push(mine)
    if (first.command === 'help') push(botSays(...HELLO_LINES))
    if (first.command === 'week') push(botSays(...((await weekLines(uid)) ?? [NO_NUMBERS])))
    if (first.command === 'money_month') push(botSays(...((await monthLines(uid)) ?? [NO_NUMBERS])))
    if (first.command === 'undo') await undoLast()
  }

  const undoLast = async () => {
    // What was tried may have arrived, though its answer got lost.
    const last = [...talk.filings.keys()].map(cardOf).findLast((card) => card && !isTakenBack(card))
    if (!last) return push(botSays('Nothing saved here yet to take back.'))
    const { id, state } = last
    if (state === 'undoing' || talk.toUndo.has(id)) return push(botSays('Still taking the last one back.'))
    talk.toUndo.add(id)
    await talk.filings.get(id)
    talk.toUndo.delete(id)
    await (isOpen(id) ? ignore(id) : undo(id))
  }

  const file = (id: string, draft: LogDraft): Promise<FileResult> | null => {
    if (isBlocked(draft, setup, checkins)) return null
    if (draft.kind === 'checkin') return fileCheckin(uid, { id, ...draft })
    if (draft.kind === 'workout') return fileWorkout(uid, { id, ...draft, minutes: draft.minutes ?? 0 })
    if (draft.kind !== 'money' || setup?.state !== 'ready') return null
    const { date, amount, currency, category, note, direction } = draft
    return fileMoney(uid, { id, date, amount, currency: currency ?? setup.currency, category, note, kind: direction })
  }

  /** `write` answers what to say of a failure. With nobody there to read it on its card, the talk stays until somebody is. */
  const untilSeen = async (write: () => Promise<string | null>) => {
    const letGo = hold(name, talk)
    const problem = await write()
    if (problem === null || talk.isSeen()) return letGo()
    toast.show({ text: problem })
    talk.keepFor(letGo)
  }

  /** Takes back what a workout has ticked. What stays ticked is told of once more, with the way back. */
  const untick = async ({ id, draft }: LogCard, made: CircleTick[]) => {
    // Another one of that day counts for the same habits.
    const other = talk.messages().find((one) => one.role === 'draft' && one.id !== id && ticksLike(one, draft))
    if (other) talk.ticks.set(other.id, [...(talk.ticks.get(other.id) ?? []), ...made])
    else await untickAll(uid, made).catch(() => tellTicked(uid, made))
  }

  const saveCard = async (id: string) => {
    const card = cardOf(id)
    if (card?.state !== 'open') return null
    // It keeps the currency in which it was read, whatever is chosen later.
    const own = card.draft.kind === 'money' && setup?.state === 'ready' ? setup.currency : null
    const draft = card.draft.kind === 'money' ? { ...card.draft, currency: card.draft.currency ?? own } : card.draft
    const filing = file(id, draft)?.catch(() => ({ error: "That didn't save. Try again." }))
    if (!filing) return null
    patch(id, { state: 'saving', error: null, draft })
    talk.filings.delete(id)
    talk.filings.set(id, filing)
    const result = await filing
    if ('error' in result) {
      warn()
      patch(id, { state: 'open', tried: true, error: result.error })
      // The talk ends with the app at the latest.
      if (!talk.isSeen()) await rememberLine(uid, card.source)
      return 'Not saved yet. Your line is still there in Log by typing.'
    }
    success()
    patch(id, { state: 'saved', filed: result.filed, ruled: result.ruled, picking: null })
    const { source } = card
    const isToday = !('date' in draft) || draft.date === isoDay(new Date())
    if (isToday) talk.showRecent(await rememberLine(uid, source))
    if (draft.kind === 'workout') {
      const made = await tickAndTell(uid, sourceOf(draft), draft.date, 'Saved.')
      // Taken back meanwhile: what it ticked goes as well.
      if (cardOf(id)?.state === 'undone') await untick(card, made)
      else if (made.length > 0) talk.ticks.set(id, made)
    }
    return null
  }

  const undoCard = async (id: string) => {
    const card = cardOf(id)
    if (card?.state !== 'saved' || !card.filed) return null
    patch(id, { state: 'undoing', error: null })
    if (!(await undoFiled(card.filed).catch(() => false))) {
      warn()
      patch(id, { state: 'saved', error: "Couldn't take it back. Try again." })
      return NOT_BACK
    }
    tap()
    patch(id, { state: 'undone' })
    const made = talk.ticks.get(id)
    talk.ticks.delete(id)
    if (made) await untick(card, made)
    return null
  }

  const ignoreCard = async (id: string) => {
    const card = cardOf(id)
    if (card?.state !== 'open') return null
    // Its answer may have been lost: "Not saved." has to be true.
    if (card.tried && card.draft.kind !== 'unknown') {
      patch(id, { state: 'undoing', error: null })
      if (!(await undoFiled({ kind: card.draft.kind, id }).catch(() => false))) {
        warn()
        patch(id, { state: 'open', error: "Couldn't take it back. Try again." })
        return NOT_BACK
      }
    }
    patch(id, { state: 'ignored', error: null, picking: null })
    return null
  }

  const save = (id: string) => untilSeen(() => saveCard(id))
  const undo = (id: string) => untilSeen(() => undoCard(id))
  const ignore = (id: string) => untilSeen(() => ignoreCard(id))

  /** What a line that couldn't be read is about. */
  const choose = (id: string, kind: 'money' | 'workout' | 'checkin') => {
    const draft = cardOf(id)?.draft
    if (draft?.kind !== 'unknown') return
    if (kind === 'checkin') {
      patch(id, { picking: 'mood' })
      return
    }
    const money = kind === 'money' && asMoney(draft, setup?.state === 'ready' ? setup.currency : null)
    if (money) {
      redraft(id, money)
      return
    }
    ignore(id)
    push(
      botSays(
        kind === 'money'
          ? 'Write it with an amount, like “spent 500 on lunch”.'
          : 'Write what you did and for how long, like “gym 45 min” or “walked 3 km in 40 min”.',
      ),
    )
  }

  const pickCategory = (id: string, category: string) => {
    const draft = cardOf(id)?.draft
    if (draft?.kind !== 'money' || !isOpen(id)) return
    const word = correctionWord(draft.text, draft.categoryWord)
    if (word && category !== draft.category) {
      corrections.current = withCorrection(corrections.current, word, category)
      rememberCorrection(uid, word, category)
    }
    redraft(id, { ...draft, category })
  }

  return {
    messages,
    recent,
    send,
    showWeek,
    save,
    undo,
    ignore,
    choose,
    pickCategory,
    redraft,
    startPicking: (id: string) => isOpen(id) && patch(id, { picking: 'category' }),
  }
}

export type Conversation = ReturnType<typeof useConversation>
