import { useState } from 'react'
import { useChanges } from '@/core/data/use-changes'
import { useLeftWords } from '@/core/data/use-left-words'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { mondayOf, shiftDay } from '@/core/days'
import { wordsIn } from '@/ui/kept-words'
import { useAction } from '@/ui/screen-kit'
import { NOT_SAVED, outcomeOf } from '../refusal'
import { loadNotes, type NoteWords, saveNote } from './notes-store'

const EMPTY: NoteWords = { content: '', onlyMe: false }

/** Of what is written about a week, by its Monday. */
export const noteKey = (uid: string, visionId: string, monday: string) =>
  `wendlow:vision-week:draft:${uid}:${visionId}:${monday}`

/** This week's notes on a goal, and the form for the person's own. */
export function useWeekNote(visionId: string, uid: string, completed: boolean) {
  const thisWeek = mondayOf(useToday())
  // Words that were begun on Sunday evening end that week, also where the app was closed over night.
  const [monday, setMonday] = useState(thisWeek)
  const lastWeek = shiftDay(thisWeek, -7)
  useLeftWords(noteKey(uid, visionId, lastWeek), (draft) => wordsIn(draft, 'content') && setMonday(lastWeek))
  const load = useLoad(
    uid && `team-notes:${uid}:${visionId}:${monday}`,
    () => loadNotes(visionId, monday),
    ['team_check_ins'],
    `team-notes:${visionId} ${monday}`,
  )
  const notes = load.data?.state === 'ready' ? load.data.value : null
  const mine = notes?.find(({ userId }) => userId === uid) ?? null
  const key = noteKey(uid, visionId, monday)
  const form = useChanges(key, mine ? { content: mine.content, onlyMe: mine.onlyMe } : EMPTY)
  const action = useAction({ form: key })
  const [changing, setChanging] = useState(false)
  const begun = changing || form.changes.content !== undefined
  if (monday !== thisWeek && form.ready && !begun && !action.busy) setMonday(thisWeek)
  const isTyped = form.changes.content !== undefined && form.value.content.trim() !== ''

  const save = () =>
    action.run('save', async () => {
      const words = form.value
      const saved = await form.save((_changes, seen) => saveNote(visionId, uid, monday, words, seen))
      if (saved.state !== 'ready') {
        // Without an answer others may read it all the same.
        void load.reload()
        return outcomeOf(saved, NOT_SAVED)
      }
      const { value: note } = saved
      if (note) {
        load.change((now) =>
          now.state === 'ready' ? { ...now, value: [note, ...now.value.filter(({ userId }) => userId !== uid)] } : now,
        )
      }
      setChanging(false)
      return true
    })

  return {
    monday,
    isThisWeek: monday === thisWeek,
    load,
    notes,
    mine,
    isWriting: !completed && notes !== null && (!mine || changing || isTyped || action.busy !== null),
    key,
    form,
    action,
    save,
    change: () => {
      // Who reads it is as it is stored, whatever was chosen there and left.
      if (!isTyped) void form.drop()
      setChanging(true)
    },
    cancel: () => {
      action.say(null)
      setChanging(false)
      void form.drop()
    },
  }
}
