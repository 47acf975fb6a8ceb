import { useState } from 'react'
import { useChanges } from '@/core/data/use-changes'
import { useLeftWords } from '@/core/data/use-left-words'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { mondayOf, shiftDay } from '@/core/days'
import { useAction } from '@/ui/screen-kit'
import { NOT_SAVED, outcomeOf } from '../refusal'
import { loadNotes, type NoteWords, saveNote } from './notes-store'

const EMPTY: NoteWords = { content: '', onlyMe: false }

/** This week's notes on a goal, and the form for the person's own. */
export function useWeekNote(visionId: string, uid: string, completed: boolean) {
  const thisWeek = mondayOf(useToday())
  // Words that were begun on Sunday evening end that week, also where the app was closed over night.
  const [monday, setMonday] = useState(thisWeek)
  const lastWeek = shiftDay(thisWeek, -7)
  const draftKey = (week: string) => `wendlow:vision-week:draft:${uid}:${visionId}:${week}`
  useLeftWords(draftKey(lastWeek), () => setMonday(lastWeek))
  const load = useLoad(
    uid && `team-notes:${uid}:${visionId}:${monday}`,
    () => loadNotes(visionId, monday),
    ['team_check_ins'],
    `team-notes:${visionId} ${monday}`,
  )
  const notes = load.data?.state === 'ready' ? load.data.value : null
  const mine = notes?.find(({ userId }) => userId === uid) ?? null
  const form = useChanges(draftKey(monday), mine ? { content: mine.content, onlyMe: mine.onlyMe } : EMPTY)
  const action = useAction()
  const [changing, setChanging] = useState(false)
  const begun = Object.keys(form.changes).length > 0
  if (monday !== thisWeek && form.ready && !begun && !action.busy) setMonday(thisWeek)
  const isTyped = form.changes.content !== undefined && form.value.content.trim() !== ''

  const save = () =>
    action.run('save', async () => {
      const words = form.value
      const saved = await form.save((_changes, seen) => saveNote(visionId, uid, monday, words, seen))
      if (saved.state !== 'ready') return outcomeOf(saved, NOT_SAVED)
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
    isWriting: !completed && notes !== null && (!mine || changing || isTyped),
    form,
    action,
    save,
    change: () => setChanging(true),
    cancel: () => {
      action.say(null)
      setChanging(false)
      void form.drop()
    },
  }
}
