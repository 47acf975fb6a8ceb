import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Answer, type Call, type Context, Refusal } from '../http.ts'

// The pictures are this repository's own, drawn by scripts/make-gifs.ts and served from here.
const SIDE = 120
const PAGE = 6

type Picture = { kind: 'gifs' | 'stickers'; slug: string; title: string; words: string }

const PICTURES: Picture[] = [
  { kind: 'gifs', slug: 'good-morning', title: 'Good morning', words: 'sun sunrise hello day' },
  { kind: 'gifs', slug: 'with-love', title: 'With love', words: 'heart thanks care' },
  { kind: 'gifs', slug: 'well-done', title: 'Well done', words: 'party star confetti yes congratulations' },
  { kind: 'gifs', slug: 'tea-time', title: 'Tea time', words: 'coffee cup break rest' },
  { kind: 'gifs', slug: 'calm-sea', title: 'Calm sea', words: 'water waves breathe rest' },
  { kind: 'gifs', slug: 'a-light', title: 'A light for you', words: 'candle fire sorry thinking of you' },
  { kind: 'gifs', slug: 'rainy-day', title: 'Rainy day', words: 'cloud sad weather' },
  { kind: 'gifs', slug: 'good-night', title: 'Good night', words: 'moon stars sleep' },
  { kind: 'stickers', slug: 'smile', title: 'Smile', words: 'happy face hello' },
  { kind: 'stickers', slug: 'big-hug', title: 'Big hug', words: 'heart love' },
  { kind: 'stickers', slug: 'gold-star', title: 'Gold star', words: 'well done yes' },
  { kind: 'stickers', slug: 'all-done', title: 'All done', words: 'check tick yes finished' },
]

type Wanted = { action?: string; kind?: string; q?: string; page?: number }

export default async function gifSearch(call: Call, ctx: Context): Promise<Answer> {
  const { action, kind, q = '', page = 1 } = ((await call.json()) ?? {}) as Wanted
  if (!call.claims.sub) throw new Refusal(401, { error: 'not_signed_in' })
  if (action === 'status') return { status: 200, body: { ready: true } }
  if (action === 'share') return { status: 200, body: { result: true } }
  if (action !== 'trending' && action !== 'search') throw new Refusal(400, { error: 'unknown_action' })

  const asked = String(q).toLowerCase().split(/\s+/)
  const found = PICTURES.filter((picture) => {
    const text = `${picture.title} ${picture.words}`.toLowerCase()
    return picture.kind === kind && (action === 'trending' || asked.every((word) => text.includes(word)))
  })
  const end = Math.max(1, Number(page) || 1) * PAGE
  const data = found.slice(end - PAGE, end).map(({ slug, title }) => {
    const size = { gif: { url: `${ctx.url}/gifs/${slug}.gif`, width: SIDE, height: SIDE } }
    return { slug, title, file: { hd: size, md: size, sm: size, xs: size } }
  })
  return { status: 200, body: { result: true, data: { data, per_page: PAGE, has_next: end < found.length } } }
}

export async function gifPicture(call: Call): Promise<Answer> {
  const picture = PICTURES.find(({ slug }) => call.path === `/gifs/${slug}.gif`)
  if (!picture) throw new Refusal(404, { message: 'No such picture' })
  const body = await readFile(join(import.meta.dirname, 'gifs', `${picture.slug}.gif`))
  return { status: 200, headers: { 'content-type': 'image/gif', 'cache-control': 'max-age=86400' }, body }
}
