import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { mondayOf } from '@/core/days'
import { useAction } from '@/ui/screen-kit'
import { outcomeOf } from '../refusal'
import { loadNotes, saveNote } from './notes-store'

/** With the note that it was begun from. */
const EMPTY = { content: '', onlyMe: false, was: '' }

/** This week's notes on a goal, and the form for the person's own. Whoever writes past midnight on Sunday ends that week. */
export function useWeekNote(visionId: string, uid: string, completed: boolean) {
  const monday = mondayOf(useOpenedDay())
  const load = useLoad(uid && `team-notes:${uid}:${visionId}:${monday}`, () => loadNotes(visionId, monday), [
    'team_check_ins',
  ])
  // With the box in it: half a change to a private note must not come back as one for everybody.
  const draft = useDraft(`wendlow:vision-week:draft:${uid}:${visionId}:${monday}`, EMPTY)
  const action = useAction()
  const [changing, setChanging] = useState(false)
  /** What was sent may stand there though the answer got lost. */
  const [sentBefore, setSentBefore] = useState<string[]>([])

  const notes = load.data?.state === 'ready' ? load.data.value : null
  const mine = notes?.find(({ userId }) => userId === uid) ?? null
  const { content, was = '' } = draft.value
  const isWriting = !completed && notes !== null && (!mine || changing || content.trim() !== '')

  const save = () => {
    const sent = draft.value
    if (content.trim() === '') return
    const seen = [was, ...sentBefore, ...(mine ? [mine.content] : [])]
    setSentBefore((before) => [...before, content.trim()])
    const write = async () => {
      const saved = await saveNote(visionId, uid, monday, sent, seen)
      if (saved.state !== 'ready') return outcomeOf(saved, 'Not saved. Check your connection and try again.')
      const { note, clash } = saved.value
      load.change((now) =>
        now.state === 'ready' ? { ...now, value: [note, ...now.value.filter(({ userId }) => userId !== uid)] } : now,
      )
      if (clash)
        return 'You have a note for this week already, so nothing was saved. Save again to put these words there instead.'
      setChanging(false)
      await draft.drop(sent)
      return true
    }
    return action.run('save', write)
  }

  return {
    load,
    notes,
    mine,
    isWriting,
    /** A note that came from elsewhere while this one was written: saving takes its place. */
    stands: isWriting && mine && ![was, ...sentBefore].includes(mine.content) ? mine.content : null,
    save,
    error: action.error,
    isSaving: action.busy !== null,
    words: draft.value,
    write: draft.change,
    change: () => {
      if (!mine) return
      draft.change({ content: mine.content, onlyMe: mine.onlyMe, was: mine.content })
      setChanging(true)
    },
    cancel: () => {
      action.say(null)
      setChanging(false)
      void draft.drop()
    },
  }
}
