import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { tap } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { outcomeOf } from '../refusal'
import { draftKey } from './draft-keys'
import { NOT_SAVED, type Shown } from './use-task-page'
import { type Edit, FIELDS, type Field, saveWords, type Words } from './words-store'

/** Only what was changed, each with the words that it began from. */
type Typed = Partial<Words> & { titleWas?: string; descriptionWas?: string }

const WAS = { title: 'titleWas', description: 'descriptionWas' } as const
const NOTHING: Typed = {}
const NONE_SEEN: Record<Field, string[]> = { title: [], description: [] }

/** A task's title and description while they are written. */
export function useTaskWords({ uid, page: { task }, changeTask }: Shown) {
  const draft = useDraft(draftKey(uid, task.id), NOTHING)
  const was = (field: Field) => draft.value[WAS[field]] ?? task[field]
  const action = useAction()
  /** Words that came to stand there since, which the person has been shown or wrote. */
  const [seen, setSeen] = useState(NONE_SEEN)
  const [clash, setClash] = useState<Field[]>([])
  const changed = FIELDS.filter((field) => (draft.value[field] ?? task[field]) !== task[field])

  const type = (field: Field, text: string) => {
    action.say(null)
    const isBack = text === task[field] && !clash.includes(field)
    const before = WAS[field]
    draft.change({ [field]: isBack ? undefined : text, [before]: isBack ? undefined : was(field) })
  }

  const drop = async (sent?: Typed) => {
    setClash([])
    await draft.drop(sent)
  }

  const save = () => {
    const sent = draft.value
    const edit: Edit = {}
    for (const field of changed) {
      const text = sent[field] ?? ''
      edit[field] = {
        text: field === 'title' ? text.trim() : text,
        seen: [was(field), ...seen[field]],
      }
    }
    if (edit.title?.text === '') return action.say('A task needs a title.')
    // What is sent may arrive though the answer gets lost: then it is one's own words that the next save finds there.
    const { title = '', description = '' } = { title: edit.title?.text, description: edit.description?.text }
    setSeen((before) => ({ title: [...before.title, title], description: [...before.description, description] }))
    return action.run('save', async () => {
      const saved = await saveWords(task.id, edit)
      if (saved.state !== 'ready') return outcomeOf(saved, NOT_SAVED)
      const { words, clash: found } = saved.value
      changeTask(() => words)
      setSeen((before) => ({
        title: [...before.title, words.title],
        description: [...before.description, words.description],
      }))
      setClash(found)
      if (found.length > 0) {
        return `Somebody changed the ${found.join(' and the ')} meanwhile, so nothing was saved. Save again to put your words there instead.`
      }
      await drop(sent)
      return true
    })
  }

  return {
    shown: (field: Field) => draft.value[field] ?? task[field],
    type,
    isChanged: changed.length > 0,
    /** What somebody else wrote there meanwhile. */
    theirs: clash.map((field) => ({ field, text: task[field] })),
    save,
    isSaving: action.busy !== null,
    error: action.error,
    undo: () => {
      tap()
      action.say(null)
      void drop()
    },
  }
}
