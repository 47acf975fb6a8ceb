import { useState } from 'react'
import { type Answer, withValue } from './answer'
import type { Follows } from './loads'
import { useLoad } from './use-load'

type Older<Row> = { of: string | null; parts: Row[][] }

/** So many parts at the same moment. */
async function loadParts<Row>(
  many: number,
  loadPart: (at: number) => Promise<Answer<Row[]>>,
): Promise<Answer<Row[][]>> {
  const parts: Row[][] = []
  for (const answer of await Promise.all(Array.from({ length: many }, (_part, at) => loadPart(at)))) {
    if (answer.state !== 'ready') return answer
    parts.push(answer.value)
  }
  return { state: 'ready', value: parts }
}

/**
 * A list that grows by weeks or pages, as somebody looks further back: each is asked for when it is wanted. From then on all are
 * loaded anew together, so that nothing deleted stays, and nothing falls between two of them.
 */
export function useParts<Row>(
  key: string | null,
  loadPart: (at: number) => Promise<Answer<Row[]>>,
  follows?: Follows,
  copy?: string,
) {
  const [older, setOlder] = useState<Older<Row>>({ of: key, parts: [] })
  const back = older.of === key ? older.parts : []
  const load = useLoad(key, () => loadParts(back.length + 1, loadPart), follows, copy)
  const loaded = load.data?.state === 'ready' ? load.data.value.slice(0, back.length + 1) : []

  return {
    load,
    /** Empty until the first one is there. */
    parts: loaded.length > 0 ? [...loaded, ...back.slice(loaded.length - 1)] : [],
    /** Asks for the next one. Whoever calls it, such as `useAction`, does so once at a time. */
    async more(): Promise<Answer<Row[]>> {
      const answer = await loadPart(back.length + 1)
      if (answer.state === 'ready') setOlder({ of: key, parts: [...back, answer.value] })
      return answer
    },
    /** Changes what is shown ahead of the server. */
    change(update: (part: Row[]) => Row[]) {
      load.change((data) => withValue(data, (parts) => parts.map(update)))
      setOlder((now) => ({ ...now, parts: now.parts.map(update) }))
    },
  }
}
