/*
 * Answers searches in the forms of several public catalogues and draws the covers to which the
 * answers point. `catalogue` picks a function by the host in the path; that function reads the
 * query parameter of its own service, searches the shared list of works through `found` and puts
 * the hits into its own shape. A path under no known host is taken for the address of a cover.
 * Nothing is kept between calls, so the same question gets the same answer.
 */
import leven from 'leven'
import { type Answer, type Call, Refusal } from '../http.ts'
import { drawnCover } from './catalogues/drawn-cover.ts'
import { albumId, coverOf, WORKS, type Work } from './catalogues/works.ts'

// Stands in for the library's public catalogues, each under the name of its host: their forms of question and answer, over
// books whose authors are long dead and works that don't exist.

const wordsOf = (text: string) =>
  text
    .normalize('NFD')
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu) ?? []

function found(asked: string | null, kinds: Work['kind'][]): Work[] {
  // Each of them sends people away while it has too much to do; here that can be asked for.
  if (asked === 'busy') throw new Refusal(503, { message: 'Service unavailable' })
  // Null, or text without a letter or digit, gives no words, and then nothing is found instead of
  // everything.
  const words = wordsOf(asked ?? '')
  // Each word asked for has to begin some word of the title, the other title or the creator, in
  // any order: `aust pers` finds Persuasion by Jane Austen. Accents don't count, so `bronte` finds
  // Jane Eyre.
  const fits = (work: Work) => {
    const text = wordsOf(`${work.title} ${work.alt ?? ''} ${work.creator}`)
    return words.length > 0 && words.every((word) => text.some((other) => other.startsWith(word)))
  }
  return WORKS.filter((work) => kinds.includes(work.kind) && fits(work)).slice(0, 10)
}

function anime(call: Call): object {
  // Both kinds share one host, and only the end of the path tells them apart.
  const kind = call.path.endsWith('/manga') ? 'manga' : 'anime'
  const data = found(call.query.get('q'), [kind]).map((work) => {
    // A work knows only its year; day and month are the same for all.
    const begun = { prop: { from: { day: 3, month: 4, year: work.year } } }
    return {
      mal_id: work.id,
      images: { jpg: { image_url: coverOf(work) } },
      title: work.alt,
      title_english: work.title,
      title_synonyms: [],
      ...(kind === 'anime'
        ? { year: work.year, episodes: work.total, aired: begun, studios: [{ mal_id: 1, name: work.creator }] }
        : { chapters: work.total, published: begun, authors: [{ mal_id: 1, name: work.creator }] }),
    }
  })
  return { pagination: { has_next_page: false }, data }
}

function books(call: Call): object {
  const docs = found(call.query.get('q'), ['book']).map((work) => ({
    key: `/works/OL${work.id}W`,
    title: work.title,
    author_name: [work.creator],
    cover_i: work.id,
    first_publish_year: work.year,
    number_of_pages_median: work.total,
  }))
  return { numFound: docs.length, start: 0, docs }
}

function films(call: Call): object {
  const entity = call.query.get('entity')
  // Any other entity, or none, means films.
  const kind = entity === 'tvSeason' ? 'series' : entity === 'podcast' ? 'podcast' : 'film'
  const results = found(call.query.get('term'), [kind]).map((work) => ({
    ...(kind === 'series'
      ? { collectionId: work.id, collectionName: work.title }
      : { trackId: work.id, trackName: work.title }),
    artistName: work.creator,
    artworkUrl100: coverOf(work).replace('300x300bb', '100x100bb'),
    releaseDate: `${work.year}-09-14T07:00:00Z`,
    trackCount: work.total ?? 1,
  }))
  return { resultCount: results.length, results }
}

function albums(call: Call): object {
  // A bracket or slash counts as plain text only right after a backslash: `Low Tide / High Tide`
  // is refused, but with `\/` it is searched, and `wordsOf` then drops both signs.
  const asked = call.query.get('query') ?? ''
  // Its searches are written in a language of their own, in which such a sign means something.
  if (/(^|[^\\])[/()[\]{}]/.test(asked)) throw new Refusal(400, { error: 'Unable to parse search' })
  const releaseGroups = found(asked, ['album']).map((work) => ({
    id: albumId(work),
    title: work.title,
    'first-release-date': `${work.year}-03`,
    'artist-credit': [{ name: work.creator }],
  }))
  return { count: releaseGroups.length, offset: 0, 'release-groups': releaseGroups }
}

/**
 * All kinds but podcasts, which the encyclopedia therefore doesn't find.
 */
const KINDS: Work['kind'][] = ['page', 'book', 'film', 'series', 'album', 'anime', 'manga']

/** What is nearest to a misspelt word among those of all titles. */
function meant(asked: string): string | undefined {
  const known = WORKS.flatMap(({ title }) => wordsOf(title))
  const words = wordsOf(asked).map((word) => {
    const [nearest = word] = known.toSorted((a, b) => leven(word, a) - leven(word, b))
    // Up to two letters may be added, dropped or changed: `persuasoin` is two changes from
    // `persuasion`. What is further from every title stays as it was typed.
    return leven(word, nearest) <= 2 ? nearest : word
  })
  const suggestion = words.join(' ')
  // Compared word by word, so other capitals or punctuation alone make no suggestion.
  return suggestion === wordsOf(asked).join(' ') ? undefined : suggestion
}

function encyclopedia({ query }: Call): object {
  // This form of the question only corrects the spelling; its list of hits is always empty. Pages
  // come from the other form, with `gsrsearch`.
  if (query.get('list') === 'search') {
    const suggestion = meant(query.get('srsearch') ?? '')
    return { batchcomplete: '', query: { searchinfo: suggestion ? { suggestion } : {}, search: [] } }
  }
  // The pages end up in an object keyed by number, which can't carry their rank, so `index` does.
  const pages = found(query.get('gsrsearch'), KINDS).map((work, at) => ({
    pageid: work.id,
    ns: 0,
    title: work.title,
    index: at + 1,
    description: work.creator,
    thumbnail: { source: coverOf(work), width: 500, height: 700 },
  }))
  // When nothing is found, `query` is left out altogether.
  return {
    batchcomplete: '',
    ...(pages.length > 0 && { query: { pages: Object.fromEntries(pages.map((page) => [page.pageid, page])) } }),
  }
}

const CATALOGUES: Readonly<Record<string, (call: Call) => object>> = {
  'api.tenrai.org': anime,
  'openlibrary.org': books,
  'itunes.apple.com': films,
  'musicbrainz.org': albums,
  'en.wikipedia.org': encyclopedia,
}

export async function catalogue(call: Call): Promise<Answer> {
  // The host is the second part of the path, as in `/a/openlibrary.org/search`.
  const [, , host = ''] = call.path.split('/')
  const answer = CATALOGUES[host]
  if (answer) return { status: 200, body: answer(call) }
  // Every id has six digits, so none can be part of another.
  const work = WORKS.find(({ id }) => call.path.includes(`${id}`))
  if (!work) throw new Refusal(404, { message: 'No such cover' })
  const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=604800' }
  return { status: 200, headers, body: drawnCover(work) }
}
