import { useNavigation } from 'expo-router'
import { useEffect, useState } from 'react'
import { within } from '@/core/cut-text'
import { type Answer, failed } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { useLoad } from '@/core/data/use-load'
import { isId } from '@/core/ids'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { type Loaded, putAhead, useChangesAhead, whileWriting, withAhead, withStored } from '../ahead'
import type { LibraryItem } from '../item-rules'
import {
  changeItem,
  changeItemList,
  type ItemChanges,
  type ItemList,
  keptItem,
  knownItem,
  loadItem,
  rateItem,
} from '../items-store'
import { loadItemNotes } from '../lines/notes-store'
import { loadStory } from '../moves-store'
import { pressWords } from '../save-words'

async function load(id: string) {
  const askedAt = Date.now()
  const item: Answer<LibraryItem | null> = isId(id) ? await loadItem(id) : { state: 'ready', value: null }
  return { ...item, askedAt }
}

/**
 * One thing of the library with what is changed about it on its page. Changes don't wait for each other: each shows at
 * once, and goes to the server when its turn comes.
 */
export function useItem(uid: string, id: string) {
  const [removal, setRemoval] = useState<'no' | 'asked' | 'done'>('no')
  const item = useLoad(
    uid ? `library-item:${uid}:${id}` : null,
    () => load(id),
    // Once it is taken off, the page that is left mustn't say that it can't be found.
    removal !== 'no' ? [] : ['library_items'],
    `library-item:${id}`,
  )
  const story = useLoad(
    uid ? `library-story:${uid}:${id}` : null,
    () => loadStory(id),
    ['library_events'],
    `library-story:${id}`,
  )
  const thoughts = useLoad(
    uid ? `library-notes:${uid}:${id}` : null,
    () => loadItemNotes(id),
    ['library_notes'],
    `library-notes:${id}`,
  )

  /** As the shelves know it. Undefined: only the phone's copy of them hasn't been asked yet. */
  const [known, setKnown] = useState<Loaded | null | undefined>(() => knownItem(uid, id) ?? undefined)
  const isSought = item.failed && item.data === null && known === undefined
  useEffect(() => {
    if (isSought) void keptItem(uid, id).then(setKnown)
  }, [isSought, uid, id])
  const data = item.data ?? (known ? { state: 'ready' as const, ...known } : null)
  const loaded = data?.state === 'ready' && data.value ? { value: data.value, askedAt: data.askedAt } : null
  const ahead = useChangesAhead()

  const screen = useNavigation()
  const [notice, setNotice] = useState<string | null>(null)
  const refuse = (text: string, tell?: typeof toast.show) => {
    warn()
    if (screen.isFocused()) setNotice(text)
    else (tell ?? toast.show)({ text: loaded ? `${within(loaded.value.title)}: ${text}` : text })
    return false
  }

  /** Shows a change while it is written, and says what went wrong. */
  const write = (
    show: (item: LibraryItem) => LibraryItem,
    /** Null: a later press takes its place. */
    send: () => Promise<Answer<unknown> | null>,
    failedWords: OwnWords,
  ): Promise<boolean> => {
    setNotice(null)
    const tell = toast.later()
    return whileWriting(id, show, async () => {
      const answer = await send()
      if (!answer) return false
      return answer.state === 'ready' || refuse(failureWords(answer, failedWords), tell)
    })
  }

  return {
    uid,
    load: {
      ...item,
      ...(isSought && { loading: true, failed: false }),
      data,
      refresh: () => Promise.all([item.refresh(), story.reload(), thoughts.reload()]),
      reload: () => Promise.all([item.reload(), story.reload(), thoughts.reload()]),
    },
    item: loaded && withAhead(ahead, loaded),
    /** As the server has it. */
    stored: loaded && withStored(ahead, loaded),
    story,
    thoughts,
    notice,
    refuse,
    closeNotice: () => setNotice(null),
    write,

    change: (changes: ItemChanges, otherwise: string) =>
      write(
        (now) => ({ ...now, ...changes }),
        () => changeItem(id, changes),
        pressWords(otherwise),
      ),

    rate: (rating: number | null) =>
      write(
        (now) => ({ ...now, rating }),
        () => rateItem(id, rating),
        pressWords('Could not save the rating. Try again.'),
      ),

    /** Changes a list. `done` tells whether the stored one came to what was wanted: it may have been full. */
    changeList: (
      list: ItemList,
      change: (stored: string[]) => string[],
      { otherwise, done = () => true }: { otherwise: string; done?: (stored: string[]) => boolean },
    ) =>
      write(
        (now) => ({ ...now, [list]: change(now[list]) }),
        async () => {
          const answer = await changeItemList(id, list, change)
          return answer.state === 'ready' && !done(answer.value) ? failed('refused', FULL[list]) : answer
        },
        pressWords(otherwise),
      ),

    /** Lays over the thing what was written elsewhere. */
    put: (part: Partial<LibraryItem>) => putAhead(id, part),
    removal,
    setRemoval,
  }
}

/** The rule of the database that a full list would break: `pressWords` has its sentence. */
const FULL: Record<ItemList, string> = {
  labels: 'library_labels_sane',
  feel_tags: 'library_feel_tags_ok',
  heads_up: 'library_heads_up_ok',
}

export type ItemPage = ReturnType<typeof useItem>
