import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { askForReminders } from '@/features/notifications/nudges'
import { useRefused } from '@/features/notifications/use-refused'
import { showDialog } from '@/platform/dialog'
import { goBack, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { draftKey } from '../draft-keys'
import { knownOf } from '../other-phone'
import { remindOf } from '../reminders'
import type { Routine } from '../routine-rules'
import { archiveRoutine } from '../routines-store'
import { newStep, type StepDraft, under } from '../save-routine'
import { type EditorDraft, elsewhereOf, settled, withSteps } from './draft-rules'
import { ENDS_IN, loadFresh, type Subject, saveDraft, subjectKey } from './editor-store'

const NOT_DONE = "That didn't work. Try again."

async function tellUnlessReminded(uid: string, routineId: string) {
  if (await remindOf(uid, routineId).catch(() => false)) return
  showDialog({
    title: 'Saved',
    message: "The reminder couldn't be set. Check that notifications are on for Wendlow.",
  })
}

export const editorKey = (uid: string, subject: Subject) => draftKey.editor(uid, subjectKey(subject))

/** The routine that is written, kept on the phone until it is saved or put away. */
export function useEditor(
  uid: string,
  subject: Subject,
  start: EditorDraft,
  onStart: (fresh: EditorDraft | null) => void,
) {
  const key = editorKey(uid, subject)
  const draft = useDraft<EditorDraft>(key, start, start.isNew ? ENDS_IN : undefined, null)
  // On its way out the form stays as it was saved.
  const [left, setLeft] = useState<EditorDraft | null>(null)
  const value = left ?? draft.value
  const [removed, setRemoved] = useState<{ step: StepDraft; place: number } | null>(null)
  /** What became of "Put in the usual order": nothing moved, or how the steps stood before. */
  const [reordered, setReordered] = useState<StepDraft[] | 'same' | null>(null)
  /** The routine as another phone has left it meanwhile. */
  const [newer, setNewer] = useState<Routine | null>(null)
  const [notificationsOff, setNotificationsOff] = useRefused()
  const action = useAction({ form: key })
  /** For what else is done with the routine. */
  const beside = useAction()

  /** Any further change ends the chance to take a removal or a new order back. */
  const change = (part: Partial<EditorDraft>) => {
    setRemoved(null)
    setReordered(null)
    draft.change(part)
  }
  const setSteps = (steps: StepDraft[]) => change(withSteps(value, steps))

  const removeStep = (id: string) => {
    const place = value.steps.findIndex((step) => step.id === id)
    const step = value.steps[place]
    if (!step) return
    setSteps(value.steps.filter((other) => other !== step))
    setRemoved({ step, place })
  }

  const reorder = (steps: StepDraft[]) => {
    const before = value.steps
    if (steps.every((step, place) => step === before[place])) return setReordered('same')
    setSteps(steps)
    setReordered(before)
  }

  const end = async (sent: EditorDraft) => {
    setLeft(sent)
    await draft.drop(sent)
  }

  const save = () => {
    const sent = draft.value
    let routineId = sent.id
    const write = async () => {
      const answer = await draft.save(async (words, id) => {
        const own = words.isNew ? under(words, id) : words
        routineId = own.id
        const saved = await saveDraft(uid, own, setNewer)
        if (saved.state === 'ready') setLeft(words)
        return saved
      })
      if (answer.state !== 'failed') return null
      // Whatever became of it, these words may stand there.
      if (answer.why !== 'newer' && sent.known) draft.change({ known: [...sent.known, knownOf(sent)] })
      return answer.message || NOT_DONE
    }
    return action.run('save', write, {
      after: () => {
        if (sent.remindAt) void tellUnlessReminded(uid, routineId)
      },
      leave: goBack,
    })
  }

  const putAway = () => {
    const sent = draft.value
    confirmAction(
      `Put away ${sent.name.trim() || 'this routine'}?`,
      'It leaves your routines. The days you did it stay in your journal.',
      'Put away',
      () =>
        void beside.run('away', () => archiveRoutine(sent.id), {
          failed: NOT_DONE,
          after: () => end(sent),
          leave: goBack,
        }),
    )
  }

  const startOver = () =>
    beside.run(
      'over',
      async () => {
        const fresh = await loadFresh(uid, subject)
        if (fresh.state !== 'ready') return false
        await draft.drop()
        onStart(fresh.value)
        return true
      },
      { failed: NOT_DONE, feel: 'tap' },
    )

  return {
    value,
    ready: draft.ready,
    restored: draft.restored,
    unkept: draft.unkept,
    change,
    setSteps,
    addStep: () => {
      const step = newStep()
      setSteps([...value.steps, step])
      return step.id
    },
    removeStep,
    removed,
    /** For `OtherVersion`. */
    other: {
      value,
      ready: draft.ready,
      elsewhere: elsewhereOf(value, newer),
      settle: (chosen: Partial<EditorDraft>) => {
        if (newer) change(settled(value, newer, chosen))
        setNewer(null)
      },
    },
    undoRemove: () => {
      if (!removed) return
      const { step, place } = removed
      setSteps([...value.steps.slice(0, place), step, ...value.steps.slice(place)])
    },
    reorder,
    reordered,
    undoReorder: () => Array.isArray(reordered) && setSteps(reordered),
    action,
    beside,
    save,
    putAway,
    startOver,
    notificationsOff,
    /** Asks the phone whether the app may remind, since a time was chosen. */
    askToRemind: async () => setNotificationsOff(!(await askForReminders())),
    forgetToRemind: () => setNotificationsOff(false),
  }
}

export type Editor = ReturnType<typeof useEditor>
