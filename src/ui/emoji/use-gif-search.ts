import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { type KlipyItem, type KlipyKind, klipyPage } from './klipy'

const TYPING_MS = 350

/** The results of a search that is being typed, page by page. Only the answer to the latest request counts. */
export function useGifSearch(kind: KlipyKind, query: string) {
  const [items, setItems] = useState<KlipyItem[] | null>(null)
  const [page, setPage] = useState(1)
  const [hasNext, setHasNext] = useState(false)
  const [failed, setFailed] = useState(false)
  const [more, setMore] = useState<'idle' | 'loading' | 'failed'>('idle')
  const latest = useRef(0)

  const load = async (wanted: number) => {
    latest.current += 1
    const request = latest.current
    const answer = await klipyPage(kind, query, wanted)
    if (latest.current !== request) return
    if (!answer) {
      setMore(wanted > 1 ? 'failed' : 'idle')
      if (wanted === 1) setFailed(true)
      return
    }
    setMore('idle')
    setFailed(false)
    setHasNext(answer.hasNext)
    setPage(wanted)
    setItems((held) => (wanted === 1 ? answer.items : [...(held ?? []), ...answer.items]))
  }

  const restart = useEffectEvent(() => {
    setItems(null)
    setFailed(false)
    load(1)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the query starts the wait afresh
  useEffect(() => {
    const timer = setTimeout(() => restart(), query === '' ? 0 : TYPING_MS)
    return () => clearTimeout(timer)
  }, [query, kind])
  useEffect(
    () => () => {
      latest.current += 1
    },
    [],
  )

  const loadMore = () => {
    setMore('loading')
    return load(page + 1)
  }
  return { items, hasNext, failed, more, retry: () => load(1), loadMore }
}
