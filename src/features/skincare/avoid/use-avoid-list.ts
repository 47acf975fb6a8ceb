import { withValue } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { useAction } from '@/ui/screen-kit'
import { AVOID_MAX, addAvoid, changeAvoidNote, removeAvoid, useAvoid } from '../avoid-store'
import { bothLines } from '../both-lines'
import type { SkinAvoidWord } from '../records'

const NEW_WORD = { word: '', note: '' }

/** The note that is being edited. `over` is the stored one that it began with. */
type Edit = { id: string | null; note: string; over: string | null }
const NO_EDIT: Edit = { id: null, note: '', over: null }

/** The words that somebody wants to keep off their skin, and what is typed about them. */
export function useAvoidList(uid: string) {
  const load = useAvoid(uid)
  const words = load.data?.state === 'ready' ? load.data.value : null
  const [adding, noting, removing] = [useAction(), useAction(), useAction()]
  const form = useDraft(`wendlow:skin:avoid:draft:${uid}`, NEW_WORD, 'skin_avoid', () => adding.say(null))
  const edit = useDraft(`wendlow:skin:avoid:note:draft:${uid}`, NO_EDIT)
  const edited = words?.find(({ id }) => id === edit.value.id) ?? null

  const show = (id: string, row: SkinAvoidWord | null) =>
    load.change((shown) =>
      withValue(shown, (rows) =>
        [...rows.filter((one) => one.id !== id), ...(row ? [row] : [])].sort((a, b) =>
          a.word.localeCompare(b.word, undefined, { sensitivity: 'base' }),
        ),
      ),
    )

  return {
    load,
    words,
    form: form.value,
    write(part: Partial<typeof NEW_WORD>) {
      if (adding.error) adding.say(null)
      form.change(part)
    },
    adding,
    add() {
      if (form.value.word.trim() === '') return
      return adding.run(
        'add',
        async () => {
          const added = await form.save((words, id) => addAvoid(uid, { id, ...words }))
          if (added.state === 'ready') show(added.value.id, added.value)
          return added
        },
        {
          failed: {
            taken: "That's already on your list.",
            skin_avoid_full: `Your list holds ${AVOID_MAX} words. Remove one to add another.`,
            otherwise: 'Not added. Try again.',
          },
        },
      )
    },

    /** The word whose note is open. */
    edited,
    note: edit.value.note,
    noting,
    open({ id, note }: SkinAvoidWord) {
      noting.say(null)
      edit.change({ id, note: note ?? '', over: note })
    },
    writeNote(note: string) {
      if (noting.error) noting.say(null)
      edit.change({ note })
    },
    keepNote() {
      noting.say(null)
      return edit.drop()
    },
    saveNote() {
      if (!edited) return
      const note = bothLines(edit.value.note.trim() || null, edited.note, edit.value.over)
      return noting.run(
        'note',
        async () => {
          const saved = await changeAvoidNote(edited.id, note ?? '')
          if (saved.state === 'ready') show(edited.id, saved.value)
          return saved
        },
        { failed: "That didn't save. Try again.", after: () => edit.drop() },
      )
    },

    removing,
    remove: ({ id, word }: SkinAvoidWord) =>
      removing.run(id, () => removeAvoid(id), {
        failed: `Couldn't remove ${word}. Try again.`,
        after: async () => {
          show(id, null)
          if (id === edit.value.id) await edit.drop()
        },
      }),
  }
}

export type AvoidList = ReturnType<typeof useAvoidList>
