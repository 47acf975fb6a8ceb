import { useEffect, useState, useSyncExternalStore } from 'react'
import { changesOver, openChanges } from './row-changes'
import { isSame } from './same'
import { useKeeping } from './use-draft'
import { heldWhile, useHeld } from './use-held'

/**
 * A form over a stored row, kept on the phone until it is saved. Only the fields that were changed here are kept and sent:
 * in all others what is written on another phone meanwhile shows, and stays. The key holds the person's id, the row's and
 * the word "draft". `row` is what was loaded last, in the form's own shape if that is another; draw the form once it is
 * there.
 *
 *   const form = useChanges(`wendlow:skin:product:draft:${uid}:${product.id}`, product)
 *   <Field value={form.value.name} onChangeText={(name) => form.change({ name })} />
 *   const saved = await form.save((changes, seen) => writeOver('skin_products', product.id, changes, { seen }))
 *
 * `elsewhere` holds the fields that were changed here and, since then, elsewhere too, with their words there. A save
 * writes over them: ask the person first, or put both together, and give the outcome to `settle`.
 *
 *   if (form.elsewhere.note) form.settle({ note: `${form.elsewhere.note}\n\n${form.value.note}` })
 */
export function useChanges<T extends object>(key: string, row: T) {
  const draft = useHeld(key, () => openChanges(key, row))
  const {
    value: made,
    saved,
    ready,
    restored,
    unkept,
    stored,
    news,
  } = useSyncExternalStore(draft.subscribe, draft.state, draft.state)
  useKeeping(draft)
  const [own, setOwn] = useState({ draft, row, news })
  const last = own.draft === draft && isSame(own.row, row) ? own : { draft, row, news }
  if (last !== own) setOwn(last)
  // A page that lies below another one loads nothing: what was seen above it since is newer.
  const newest = news > last.news ? stored : row
  useEffect(() => draft.see(newest))

  const save: typeof draft.save = (write, isNew) => heldWhile(key, draft, () => draft.save(write, isNew))
  return {
    ...changesOver(newest, made, saved),
    /** The phone has looked for earlier changes. What is typed before that lies over them. */
    ready,
    /** Changes of an earlier visit were found. */
    restored,
    /** The phone couldn't store the changes: they are on the screen alone. */
    unkept,
    change: draft.change,
    settle: draft.settle,
    save,
    drop: draft.drop,
  }
}
