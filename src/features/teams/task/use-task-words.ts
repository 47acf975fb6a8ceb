import { useChanges } from '@/core/data/use-changes'
import { tap } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { changeText } from '../task-store'
import { draftKey } from './draft-keys'
import type { Shown } from './use-task-page'

/** A task's title and description while they are written. */
export function useTaskWords({ uid, page: { task }, changeTask, outcomeOf }: Shown) {
  const { title, description } = task
  const key = draftKey(uid, task.id)
  const form = useChanges(key, { title, description })
  const action = useAction({ form: key })

  const save = () => {
    if (form.value.title.trim() === '') return action.say('A task needs a title.')
    return action.run('save', async () => {
      const saved = await form.save((changes, seen) => changeText(task.id, changes, seen))
      const { value } = saved.state === 'ready' ? saved : { value: null }
      if (value) changeTask(() => value)
      return outcomeOf(saved)
    })
  }
  return {
    form,
    action,
    isChanged: Object.keys(form.changes).length > 0,
    change: (part: Partial<typeof form.value>) => {
      action.say(null)
      form.change(part)
    },
    save,
    undo: () => {
      tap()
      action.say(null)
      void form.drop()
    },
  }
}
