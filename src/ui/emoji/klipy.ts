import { backend } from '@/core/data/backend'
import { isMediaUrl } from './rich-media'

// The GIF provider is asked through the backend's function, which holds the key; the pictures come straight from the
// provider's media hosts.

export type KlipyKind = 'gifs' | 'stickers'
export type KlipyPicture = { url: string; width: number; height: number }
export type KlipyItem = {
  slug: string
  title: string
  /** The small picture of a grid. */
  preview: KlipyPicture
  /** The picture that is posted. */
  send: KlipyPicture
}

type Fields = Record<string, unknown>
const fields = (value: unknown): Fields => (typeof value === 'object' && value !== null ? (value as Fields) : {})

/** Somebody watches a spinner meanwhile: functions may otherwise take minutes. */
const ANSWER_MS = 15_000

async function ask(body: Fields): Promise<unknown> {
  const { data, error } = await backend.functions.invoke('gif-search', { body, timeout: ANSWER_MS })
  if (error) throw error
  return data
}

let ready: boolean | undefined

/** Whether GIFs can be searched. The first answer holds until the app starts again; where none came, the next opening asks anew. */
export async function klipyReady(): Promise<boolean> {
  ready ??= await ask({ action: 'status' }).then(
    (answer) => fields(answer).ready === true,
    () => undefined,
  )
  return ready ?? false
}

/** A page of what is searched for, or of what is popular now for an empty query; null when that failed. */
export async function klipyPage(kind: KlipyKind, query: string, page: number) {
  const q = query.trim()
  try {
    const answer = await ask(q ? { action: 'search', kind, q, page } : { action: 'trending', kind, page })
    return readPage(answer)
  } catch {
    return null
  }
}

/** Tells the provider that an item was posted. Nobody waits for it. */
export function klipyShared(kind: KlipyKind, slug: string) {
  ask({ action: 'share', kind, slug }).catch(() => {})
}

export function readPage(answer: unknown): { items: KlipyItem[]; hasNext: boolean } | null {
  const { data, has_next } = fields(fields(answer).data)
  if (!Array.isArray(data)) return null
  return { items: data.flatMap(readItem), hasNext: has_next === true }
}

function readItem(entry: unknown): KlipyItem[] {
  const { slug, title, file } = fields(entry)
  const preview = pick(file, ['sm', 'xs', 'md'])
  const send = pick(file, ['md', 'sm', 'hd'])
  if (typeof slug !== 'string' || !preview || !send) return []
  return [{ slug, title: typeof title === 'string' ? title : '', preview, send }]
}

function pick(file: unknown, sizes: string[]): KlipyPicture | undefined {
  for (const size of sizes) {
    for (const format of ['webp', 'gif']) {
      const { url, width, height } = fields(fields(fields(file)[size])[format])
      if (isMediaUrl(url)) return { url, width: Number(width) || 200, height: Number(height) || 200 }
    }
  }
}
