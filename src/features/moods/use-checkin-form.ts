import { useEffect, useState } from 'react'
import { cutText } from '@/core/cut-text'
import type { Answer } from '@/core/data/answer'
import { keepCopy, readCopy } from '@/core/data/copies'
import { useChanges } from '@/core/data/use-changes'
import { useDraft } from '@/core/data/use-draft'
import { isoDay, shiftDay } from '@/core/days'
import { useAction } from '@/ui/screen/use-action'
import { hasNoted, saveCheckin } from './checkin-save'
import {
  CHECKIN_TAGS,
  type CheckinRow,
  type CheckinWords,
  checkinDraftKey,
  checkinsBetween,
  MAX_TAG_LEN,
  MAX_TAGS,
  tagsByUse,
  updateCheckin,
} from './checkin-store'
import type { Mood } from './mood-rules'

type Shared = { uid: string; onSaved: (row: CheckinRow) => void; onClose: () => void }

export type NewCheckin = Shared & {
  mood: Mood
  source: string
  /** The id of a first try that failed: the next one ends as the same check-in. */
  triedId: string | null
}

const NOT_SAVED = 'Not saved. Try again.'
/** With the word of one's own that is being typed. */
type Typed = CheckinWords & { word: string }
const NO_WORDS: Typed = { energy: null, tags: [], note: '', word: '' }

/** A new check-in's words, kept on the phone until they are saved. */
export function useNewCheckin({ uid, mood, source, triedId, ...closes }: NewCheckin) {
  const key = checkinDraftKey(uid)
  const draft = useDraft(key, NO_WORDS, 'mood_checkins', null)
  // The mood was that of this moment, however long the words take.
  const [at] = useState(() => new Date())
  const save = () =>
    draft.save(({ energy, tags, note }, id) =>
      saveCheckin(uid, { energy, tags, note, mood, source }, triedId ?? id, at),
    )
  return useCheckinForm({ uid, key, form: draft, save, hasFailed: triedId !== null, ...closes })
}

/** What is changed of a check-in that is saved. */
export function useCheckinChanges({ uid, saved, ...closes }: Shared & { saved: CheckinRow }) {
  const { energy, tags, note } = saved
  const key = checkinDraftKey(uid, saved)
  const form = useChanges<Typed>(key, { energy, tags, note: note ?? '', word: '' })
  const save = async (): Promise<Answer<CheckinRow>> => {
    const done = await form.save((changes, seen) => {
      const [{ word: _, ...before } = {}, ...since] = seen
      const words = { energy, tags, note: note ?? '', ...before }
      const tried = since.flatMap((one) => one.note?.trim() ?? [])
      return updateCheckin(uid, { ...saved, ...words, note: words.note || null }, { ...words, ...changes }, tried)
    })
    return done.state === 'ready' ? { state: 'ready', value: done.value ?? saved } : done
  }
  return useCheckinForm({ uid, key, form, save, hasFailed: false, ...closes })
}

type Form = { value: Typed; ready: boolean; change: (words: Partial<Typed>) => unknown }
type Options = Shared & { key: string; form: Form; save: () => Promise<Answer<CheckinRow>>; hasFailed: boolean }

const USED_DAYS = 30
/** While the sheet comes up nobody has aimed at a word. */
const COMING_UP_MS = 300
const ORDER = 'checkin:tags'

/**
 * The words to offer, the most used first. They stand in their last order at once: a newer one that comes after a moment waits
 * for the next opening, or another word would be under the finger.
 */
function useTagOrder(uid: string): string[] {
  const [order, setOrder] = useState(CHECKIN_TAGS)
  useEffect(() => {
    let isOpen = true
    const opened = Date.now()
    const kept = readCopy<string[]>(uid, ORDER).then((copy) => copy && isOpen && setOrder(copy.value))
    const today = isoDay(new Date())
    checkinsBetween(uid, shiftDay(today, -USED_DAYS), today).then(async ({ rows, error, available }) => {
      if (error || !available) return
      await kept
      const newest = tagsByUse(rows)
      if (isOpen && Date.now() - opened < COMING_UP_MS) setOrder(newest)
      void keepCopy(uid, ORDER, newest)
    })
    return () => {
      isOpen = false
    }
  }, [uid])
  return order
}

function useCheckinForm({ uid, key, form, save, hasFailed, onSaved, onClose }: Options) {
  const choices = useTagOrder(uid)
  const [isNew, setNew] = useState(false)
  const action = useAction({ form: key })
  /** The mood alone was tried, before the sheet came up. */
  const [hadFailed, setHadFailed] = useState(hasFailed)
  const { tags } = form.value

  useEffect(() => {
    let open = true
    hasNoted(uid).then((noted) => open && setNew(!noted))
    return () => {
      open = false
    }
  }, [uid])

  const begin = () => {
    setHadFailed(false)
    if (action.error) action.say(null)
  }
  const change = (words: Partial<Typed>) => {
    begin()
    form.change(words)
  }
  const toggleTag = (tag: string) => {
    if (tags.includes(tag)) change({ tags: tags.filter((other) => other !== tag) })
    else if (tags.length < MAX_TAGS) change({ tags: [...tags, tag] })
  }

  return {
    words: form.value,
    ready: form.ready,
    /** Words of one's own follow the ones that are offered. */
    choices: [...choices, ...tags.filter((tag) => !choices.includes(tag))],
    isNew,
    saving: action.busy !== null,
    error: hadFailed ? NOT_SAVED : action.error,
    change,
    toggleTag,
    addWord: () => {
      const word = cutText(form.value.word.trim(), MAX_TAG_LEN)
      if (word && !tags.includes(word)) toggleTag(word)
      if (form.value.word) form.change({ word: '' })
    },
    save: () => {
      begin()
      let row: CheckinRow | null = null
      const write = async () => {
        const answer = await save()
        if (answer.state === 'ready') row = answer.value
        return answer
      }
      return action.run('save', write, { failed: NOT_SAVED, after: () => row && onSaved(row), close: onClose })
    },
  }
}

export type CheckinForm = ReturnType<typeof useCheckinForm>
