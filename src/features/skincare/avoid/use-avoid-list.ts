import { withValue } from '@/core/data/answer'
import { useChanges } from '@/core/data/use-changes'
import { useDraft } from '@/core/data/use-draft'
import { useAction } from '@/ui/screen-kit'
import { AVOID_MAX, addAvoid, changeAvoidNote, removeAvoid, sorted, useAvoid } from '../avoid-store'
import type { SkinAvoidWord } from '../records'

const NEW_WORD = { word: '', note: '' }

/** The word whose note is being edited: it is open again when one comes back. */
const NO_EDIT: { id: string | null } = { id: null }

/** The words that somebody wants to keep off their skin, and what is typed about them. */
export function useAvoidList(uid: string) {
  const load = useAvoid(uid)
  const words = load.data?.state === 'ready' ? load.data.value : null
  const wordKey = `wendlow:skin:avoid:draft:${uid}`
  const [adding, removing] = [useAction({ form: wordKey }), useAction()]
  const form = useDraft(wordKey, NEW_WORD, 'skin_avoid', () => adding.say(null))
  const edit = useDraft(`wendlow:skin:avoid:note:draft:${uid}`, NO_EDIT)
  const edited = words?.find(({ id }) => id === edit.value.id) ?? null
  const noteKey = `wendlow:skin:avoid:note:draft:${uid}:${edited?.id ?? 'none'}`
  const noting = useAction({ form: noteKey })
  const note = useChanges(noteKey, { note: edited?.note ?? '' })

  const show = (id: string, row: SkinAvoidWord | null) =>
    load.change((shown) =>
      withValue(shown, (rows) => sorted([...rows.filter((one) => one.id !== id), ...(row ? [row] : [])])),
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
    note,
    noting,
    open({ id }: SkinAvoidWord) {
      noting.say(null)
      edit.change({ id })
    },
    writeNote(text: string) {
      if (noting.error) noting.say(null)
      note.change({ note: text })
    },
    async keepNote() {
      noting.say(null)
      await note.drop()
      await edit.drop()
    },
    saveNote() {
      if (!edited) return
      return noting.run(
        'note',
        // Whoever leaves meanwhile and comes back finds it open there, too: it closes for them as well.
        () =>
          edit.save(async () => {
            const saved = await note.save((changes, seen) => changeAvoidNote(edited.id, changes.note ?? '', seen))
            if (saved.state === 'ready' && saved.value) show(edited.id, saved.value)
            return saved
          }),
        { failed: "That didn't save. Try again." },
      )
    },

    removing,
    remove: ({ id, word }: SkinAvoidWord) =>
      removing.run(id, () => removeAvoid(id), {
        failed: `Couldn't remove ${word}. Try again.`,
        after: async () => {
          // There is room again on a full list.
          adding.say(null)
          show(id, null)
          if (id === edit.value.id) await edit.drop()
        },
      }),
  }
}

export type AvoidList = ReturnType<typeof useAvoidList>
