import { useEffect, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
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
  const load = useLoad(`staff-members:${search}`, () => loadMembers(search))
  const action = useAction()
  const found = load.data?.state === 'ready' ? load.data.value : null
  const more = async () => {
    const from = found?.next
    if (!from) return
    await action.run(
      'more',
      async () => {
        const answer = await loadMembers(search, from)
        if (answer.state === 'ready') {
          const { people, next } = answer.value
          load.change((now) =>
            withValue(now, (list) => ({
              people: [...list.people, ...people.filter(({ id }) => !list.people.some((one) => one.id === id))],
              next,
            })),
          )
        }
        return answer
      },
      { failed: "Couldn't load more. Try again.", feel: 'none' },
    )
  }
  return {
    load,
    /** An answer is there. */
    known: found !== null,
    people: found?.people ?? [],
    more: found?.next ? () => void more() : null,
    loadingMore: action.busy !== null,
    error: action.error,
  }
}
