import { useEffect, useState } from 'react'
import { mapAnswer } from '@/core/data/answer'
import { useParts } from '@/core/data/use-parts'
import { useAction } from '@/ui/screen-kit'
import { loadMembers } from './console-store'

const PAUSE_MS = 350

/** Members as the server finds them. Each search is a load of its own, so no answer belongs to other words. */
export function useMembers(typed: string) {
  const [search, setSearch] = useState('')
  useEffect(() => {
    const timer = setTimeout(() => setSearch(typed.trim()), PAUSE_MS)
    return () => clearTimeout(timer)
  }, [typed])
  const { load, parts, more } = useParts(`staff-members:${search}`, async (at) =>
    mapAnswer(await loadMembers(search, at), (page) => [page]),
  )
  const action = useAction({ perKey: true })
  const pages = parts.flat()
  // Who has joined since moves others to the next page.
  const people = new Map(pages.flatMap(({ people }) => people).map((one) => [one.id, one]))
  return {
    load,
    /** An answer is there. */
    known: pages.length > 0,
    people: [...people.values()],
    more: pages.at(-1)?.next
      ? () => void action.run(search, more, { failed: "Couldn't load more. Try again.", feel: 'none' })
      : null,
    loadingMore: action.isBusy(search),
    error: action.errorOf(search),
  }
}
