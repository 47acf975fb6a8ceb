import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { justLoaded } from '@/core/data/loads'
import { useDraft } from '@/core/data/use-draft'
import { useBegunDay } from '@/core/day/use-opened-day'
import { useAction } from '@/ui/screen-kit'
import type { LibraryItem, LibraryStatus } from '../item-rules'
import { addItem, foundId, loadItems, type NewItem, shelvesKey } from '../items-store'
import { moveItem } from '../moves-store'
import { libraryWords } from '../save-words'
import { type Niche, nicheLabel, toNicheSlug } from '../shelf-names'
import { findDuplicate } from '../titles'
import { type CatalogueHit, fieldsOf } from './catalogue-rules'
import { loadTitles } from './titles-store'
import { useCatalogueSearch } from './use-catalogue-search'

type Typed = {
  /** The suggested shelf that was chosen, and the name of one's own, which counts if there is one. */
  niche: Niche
  ownShelf: string
  title: string
  creator: string
  status: LibraryStatus
  note: string
  /** The catalogue's thing that it is: its cover and year come with it. */
  hit: CatalogueHit | null
}
type Chosen = Pick<Typed, 'niche' | 'status'>
/** What wasn't chosen is as it was for the last thing: nobody has typed that, and no draft holds it. */
type Draft = Omit<Typed, keyof Chosen> & { [part in keyof Chosen]: Chosen[part] | null }
const EMPTY: Draft = { niche: null, ownShelf: '', title: '', creator: '', status: null, note: '', hit: null }

const PAUSE_MS = 300

/** Titles that others have for what is being typed. */
function useTitles(niche: Niche | null, typed: string): string[] {
  const text = typed.trim()
  const wanted = niche && text.length >= 2 ? `${niche}|${text}` : ''
  const [found, setFound] = useState<{ of: string; titles: string[] }>({ of: '', titles: [] })
  useEffect(() => {
    if (!niche || !wanted) return
    let isOver = false
    const timer = setTimeout(async () => {
      const answer = await loadTitles(niche, text)
      if (!isOver) setFound({ of: wanted, titles: answer.state === 'ready' ? answer.value : [] })
    }, PAUSE_MS)
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [niche, text, wanted])
  return wanted ? found.titles.filter((title) => title !== text) : []
}

type Options = {
  uid: string
  /** The shelf on which it stands open: things go there first, and what is typed waits there. */
  shelf?: Niche
  items: readonly LibraryItem[]
  /** A title to begin with; null while the form is closed. */
  find: string | null
  onClose: () => void
}

/** The form that puts one thing on any shelf. What is typed stays until it is there, whether the form is open or not. */
export function useAddForm({ uid, shelf, items, find, onClose }: Options) {
  const key = `wendlow:library:draft:${uid}:add:sheet${shelf ? `:${shelf}` : ''}`
  const action = useAction({ form: key, shown: find !== null })
  const isSaving = action.busy !== null
  /** What is looked for: nothing once something was taken. */
  const [looked, setLooked] = useState({ hits: '', titles: '' })
  /** The title, with its shelf, of which it was told that it is there: the next press adds it all the same. */
  const [told, setTold] = useState<string | null>(null)
  /** What was sent without an answer may be on its shelf by now, and is no other thing of the same name. */
  const [sent, setSent] = useState<{ id: string; item: NewItem } | null>(null)
  const beginAnew = () => {
    setTold(null)
    setSent(null)
    setLooked({ hits: '', titles: '' })
  }
  const draft = useDraft(key, EMPTY, 'library_items', find !== null)
  const [last, setLast] = useState<Chosen>({ niche: shelf ?? 'anime', status: 'doing' })
  const { value } = draft
  const today = useBegunDay(find !== null && value.title !== '')
  // It was emptied, since the last one had arrived after all: the same title once more is a second thing.
  if (value === EMPTY && sent && !draft.saving) beginAnew()
  const typed: Typed = { ...value, niche: value.niche ?? last.niche, status: value.status ?? last.status }
  const niche = toNicheSlug(typed.ownShelf.trim() || typed.niche)
  const search = useCatalogueSearch(find === null ? null : niche, looked.hits)
  const titles = useTitles(find === null ? null : niche, looked.titles)

  /** It was opened for the next thing while the last one is on its way: that is saved first. */
  const waits = useRef(false)
  const setTitle = (title: string) => {
    waits.current = false
    // Whoever made the other thing goes with it.
    const isTheirs = value.hit !== null && value.creator === value.hit.creator
    draft.change({ title, hit: null, ...(isTheirs && { creator: '' }) })
    setLooked({ hits: title, titles: title })
    setTold(null)
    action.say(null)
  }
  const begin = useEffectEvent(() => {
    waits.current = isSaving
    if (isSaving) return
    if (!value.title) beginAnew()
    if (!find) return
    // Another thing than the one that waits here: that may stand on its shelf, though its answer got lost.
    if (value.title && value.title !== find) {
      void draft.drop()
      beginAnew()
      // It may be long, and nowhere else.
      draft.change({ note: value.note })
    }
    setTitle(find)
  })
  useEffect(() => {
    if (find !== null) begin()
  }, [find])
  const isFree = !isSaving && value.title === ''
  const goOn = useEffectEvent(() => find !== null && waits.current && begin())
  useEffect(() => {
    if (isFree) goOn()
  }, [isFree])

  const setShelf = (part: Pick<Typed, 'ownShelf'> & Partial<Typed>) => {
    draft.change(part)
    if (!typed.hit) setLooked({ hits: typed.title, titles: typed.title })
  }

  const add = () => {
    const title = typed.title.trim()
    if (!niche) return action.say('Give the shelf a name of at least two letters.')
    if (!title) return action.say('What is it called?')
    const { hit, status } = typed
    const found = hit && foundId(uid, niche, hit.source, hit.externalId)
    const others = items.filter((item) => item.id !== sent?.id)
    if (others.some((item) => item.id === found)) return action.say('That is already on your shelves.')
    const tellOfSame = (others: readonly LibraryItem[]) => {
      const same = findDuplicate(others, niche, title)
      if (!same || told === `${niche} ${title}`) return null
      setTold(`${niche} ${title}`)
      return `You already have "${same.title}" in ${nicheLabel(niche)}. Tap Add it again to keep both.`
    }
    const same = tellOfSame(others)
    if (same) return action.say(same)
    const item = {
      ...(hit && fieldsOf(hit, niche)),
      niche,
      title,
      status,
      creator: typed.creator.trim() || null,
      note: typed.note.trim() || null,
      started_on: status === 'doing' ? today : null,
      finished_on: status === 'done' ? today : null,
    }
    const after = () => {
      beginAnew()
      // The next thing often goes to the same shelf.
      setLast({ niche: typed.niche, status })
    }
    const send = async (newId: string) => {
      const id = found ?? newId
      const tried = sent?.id === id ? sent.item : null
      setSent({ id, item })
      const added = await addItem(uid, item, { id, today, tried })
      // It may have come there from another phone: what was chosen here just now is newer.
      const isMoved = added.state === 'ready' && value.status !== null && added.value.status !== value.status
      return isMoved ? moveItem(uid, added.value, status, today) : added
    }
    const save = async () => {
      // One whose answer got lost may be on its shelf, and not on the screen yet. What comes from a catalogue is the same thing.
      const now = await justLoaded(shelvesKey(uid), () => loadItems(uid))
      const others = now.state === 'ready' ? now.value.filter(({ id }) => id !== sent?.id && id !== found) : []
      return tellOfSame(others) ?? draft.save((_, id) => send(id))
    }
    void action.run('add', save, { failed: libraryWords(), after, close: () => waits.current || onClose() })
  }

  return {
    /** When it was begun or finished, if it was. */
    day: today,
    typed,
    niche,
    hits: search.hits,
    searching: search.searching,
    titles,
    isRestored: draft.restored && Boolean(typed.title.trim() || typed.note.trim()),
    busy: isSaving,
    error: action.error,
    close: () => {
      action.say(null)
      onClose()
    },
    change: draft.change,
    setTitle,
    setShelf,
    pick: (hit: CatalogueHit) => {
      draft.change({ hit, title: hit.title, creator: hit.creator ?? typed.creator })
      setLooked({ hits: '', titles: '' })
    },
    pickTitle: (title: string) => {
      draft.change({ title })
      setLooked((now) => ({ ...now, titles: '' }))
    },
    add,
  }
}
