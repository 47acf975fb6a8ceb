import { useEffect, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { searchPeople } from '../joining-store'

const AFTER_TYPING_MS = 300
const SHORTEST = 2
const MOST = 6

/** Looks for people whose username begins with what is typed, once the typing rests. */
export function usePeopleSearch(typed: string, leaveOut: ReadonlySet<string>) {
  const text = typed.trim().replace(/^@/, '')
  const [asked, setAsked] = useState('')
  useEffect(() => {
    const timer = setTimeout(() => setAsked(text), AFTER_TYPING_MS)
    return () => clearTimeout(timer)
  }, [text])

  const wanted = text.length >= SHORTEST
  const settled = wanted && asked === text
  const { data, loading, failed, reload } = useLoad(
    settled ? `people:${asked}` : null,
    async () => (await searchPeople(asked)) ?? Promise.reject(),
  )
  return {
    text,
    /** Null: not told yet. */
    found: settled && data ? data.filter(({ id }) => !leaveOut.has(id)).slice(0, MOST) : null,
    busy: wanted && (!settled || loading),
    failed: settled && failed && !data,
    reload,
  }
}
