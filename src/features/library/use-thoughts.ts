import { useEffect, useEffectEvent } from 'react'
import { useChanges } from '@/core/data/use-changes'
import { itemDraftKey } from './draft-keys'
import { belowNewer, type LibraryItem } from './item-rules'
import { changeNote } from './items-store'

/**
 * What a person thinks of a thing, while it is written: its page and its sheet share the words. What another phone has
 * written since stays, with the words from here below it. Draw the field once the thing is there.
 *
 *   const thoughts = useThoughts(uid, item)
 *   <TextBox multiline value={thoughts.text} onChangeText={thoughts.write} />
 *   const saved = await thoughts.save() // with the note as it is stored by now, or null where nothing was changed
 */
export function useThoughts(uid: string, item: Pick<LibraryItem, 'id' | 'note'>) {
  const form = useChanges(itemDraftKey(uid, item.id, 'note'), { note: item.note ?? '' })
  const { value, elsewhere, changes, ready, restored } = form

  const putBelow = useEffectEvent((newer: string) => form.settle({ note: belowNewer(newer, value.note) }))
  const newer = ready ? elsewhere.note : undefined
  useEffect(() => {
    if (newer !== undefined) putBelow(newer)
  }, [newer])

  return {
    text: value.note,
    ready,
    isChanged: changes.note !== undefined,
    /** Words of an earlier visit are back. */
    restored: restored && changes.note !== undefined,
    write: (note: string) => form.change({ note }),
    save: () => form.save(({ note = '' }, seen) => changeNote(item.id, note, seen)),
  }
}
