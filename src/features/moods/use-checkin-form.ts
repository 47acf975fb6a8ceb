import { useEffect, useEffectEvent, useState } from 'react'
import { cutText } from '@/core/cut-text'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { success, warn } from '@/ui/haptics'
import { hasNoted, saveCheckin } from './checkin-save'
import {
  CHECKIN_TAGS,
  type CheckinDraft,
  type CheckinRow,
  checkinsBetween,
  clearDraft,
  MAX_TAG_LEN,
  MAX_TAGS,
  readDraft,
  tagsByUse,
  updateCheckin,
  writeDraft,
} from './checkin-store'
import type { Mood } from './mood-rules'

export type CheckinFormProps = {
  uid: string
  mood: Mood
  source: string
  /** The check-in to change, in place of a new one. */
  saved: CheckinRow | null
  /** The id of a first try that failed: the next one ends as the same check-in. */
  triedId: string | null
  onSaved: (row: CheckinRow) => void
}

const USED_DAYS = 30

/** The words that belong to a mood, kept on the phone until they are saved. */
export function useCheckinForm({ uid, mood, source, saved, triedId, onSaved }: CheckinFormProps) {
  const [form, setForm] = useState<CheckinDraft | null>(null)
  const [choices, setChoices] = useState(CHECKIN_TAGS)
  const [isNew, setNew] = useState(false)
  const [saving, setSaving] = useState(false)
  /** Notes that were sent without an answer: they may stand there. */
  const [tried, setTried] = useState<string[]>([])
  const [failed, setFailed] = useState(triedId !== null)

  const firstForm = useEffectEvent(async (): Promise<CheckinDraft> => {
    if (saved) return { id: saved.id, mood, energy: saved.energy, tags: saved.tags, note: saved.note ?? '' }
    const draft = await readDraft(uid)
    const id = triedId ?? (draft?.mood === mood ? draft.id : uuidv4())
    return { energy: null, tags: [], note: '', ...draft, id, mood }
  })

  useEffect(() => {
    let open = true
    firstForm().then((first) => open && setForm(first))
    hasNoted(uid).then((noted) => open && setNew(!noted))
    const today = isoDay(new Date())
    checkinsBetween(uid, shiftDay(today, -USED_DAYS), today).then(({ rows, error }) => {
      if (open && !error) setChoices(tagsByUse(rows))
    })
    return () => {
      open = false
    }
  }, [uid])

  const change = (words: Partial<CheckinDraft>) => {
    if (!form) return
    const next = { ...form, ...words }
    setForm(next)
    setFailed(false)
    if (!saved) writeDraft(uid, next)
  }

  const toggleTag = (tag: string) => {
    if (!form) return
    if (form.tags.includes(tag)) change({ tags: form.tags.filter((other) => other !== tag) })
    else if (form.tags.length < MAX_TAGS) change({ tags: [...form.tags, tag] })
  }

  const save = async () => {
    if (!form || saving) return
    setSaving(true)
    setFailed(false)
    const row = saved
      ? await updateCheckin(uid, saved, form, tried)
      : await saveCheckin(uid, { mood, energy: form.energy, tags: form.tags, note: form.note, source }, form.id)
    setSaving(false)
    if (!row) {
      setTried([...tried, form.note.trim()])
      warn()
      setFailed(true)
      return
    }
    success()
    if (!saved) await clearDraft(uid)
    onSaved(row)
  }

  return {
    form,
    /** Words of one's own follow the ones that are offered. */
    tags: [...choices, ...(form?.tags ?? []).filter((tag) => !choices.includes(tag))],
    isNew,
    saving,
    failed,
    change,
    toggleTag,
    addWord: (typed: string) => {
      const word = cutText(typed.trim(), MAX_TAG_LEN)
      if (word && !form?.tags.includes(word)) toggleTag(word)
    },
    save,
  }
}
