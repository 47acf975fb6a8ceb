import { within } from '@/core/cut-text'
import { joinedList } from '@/core/joined-list'
import type { SkinProduct } from './records'
import { ACTIVES, activeLabel } from './skin-words'

/** A word to avoid that a product has: as its owner wrote it, where it stands, and the form that stands there. */
export type AvoidHit = { word: string; where: 'ingredients' | "what's in it" | 'name'; found: string }

/** Phones and labels write the same sign in several ways, and leave marks that nobody sees. */
const ONE_WAY: [RegExp, string][] = [
  [/[\u2018\u2019\u02BC\u2032\u00B4`]/g, "'"],
  [/[\u2010-\u2013\u2212]/g, '-'],
  [/[\u00AD\u200B-\u200D\u2060\uFEFF]/g, ''],
  // "2%BHA"
  [/%/g, '% '],
]

/**
 * What hyphens join, in single words. "Fragrance-free" and "non-alcoholic" stay whole: they say what isn't in it, and
 * "oil-control" what it keeps off. The rest of "fragrance-free-retinol-serum" is in it all the same.
 */
const JOINED = /(?:non|no|zero|anti)-[^-]+|[^-]+-(?:free|proof|resistant|control)(?=-|$)|[^-]+/g

/**
 * A text in single words. Labels part and mark their ingredients in many ways, and with an allergy silence is the wrong
 * answer: whatever is neither a letter nor a digit parts them, but for apostrophes within a word, and the "%" of a number. So
 * "D-Limonene" has limonene, and "Alpha-Isomethyl Ionone" is the same with a space.
 */
function tokensOf(text: string): string[] {
  const plain = ONE_WAY.reduce((so, [signs, one]) => so.replace(signs, one), text.normalize('NFC'))
  return plain
    .toLowerCase()
    .split(/[^\p{L}\p{M}\p{Nd}'%-]+/u)
    .map((token) => token.replace(/^['-]+|['-]+$/g, ''))
    .flatMap((token) => token.match(JOINED) ?? [])
}

/** The words to look for. One that was copied from a label may have brought the mark of a footnote along: "Linalool1". */
const soughtIn = (typed: string): string[] => tokensOf(typed).map((token) => token.replace(/^(\p{L}{4,})[1-9]$/u, '$1'))

const FRAGRANCE = ['fragrance', 'parfum', 'perfume']

/** Also with the marks of one or two footnotes. What is short keeps its number: "B12" is no "B". */
const isWord = (word: string, token: string | undefined) =>
  token === word || token?.replace(/^(\p{L}{4,})\p{Nd}{1,2}$/u, '$1') === word

const stands = (form: string[], tokens: string[]) =>
  tokens.some((_token, at) => form.every((word, place) => isWord(word, tokens[at + place])))

/** A product's texts cut into words, once for all words to avoid. */
export type AvoidTexts = { ingredients: string[]; actives: string[][]; name: string[] }

export const avoidTexts = ({
  ingredients,
  name,
  actives,
}: Pick<SkinProduct, 'ingredients' | 'actives'> & { name: string | null }): AvoidTexts => ({
  ingredients: tokensOf(ingredients ?? ''),
  // Many are written "Fragrance Free Cream".
  name: tokensOf((name ?? '').replace(/ +free\b/gi, '-free')),
  actives: actives.flatMap((key) =>
    [key.replaceAll('_', ' '), activeLabel(key), ...(ACTIVES.find((active) => active.key === key)?.names ?? [])].map(
      tokensOf,
    ),
  ),
})

/** Each word to avoid that a product has, once, in the order of the words. */
export function avoidHits(words: readonly string[], texts: AvoidTexts): AvoidHit[] {
  const asked = new Set<string>()
  return words.flatMap((typed) => {
    const tokens = soughtIn(typed)
    const plain = tokens.join(' ')
    if (plain === '' || asked.has(plain)) return []
    asked.add(plain)
    const forms = FRAGRANCE.includes(plain) ? FRAGRANCE.map((form) => [form]) : [tokens]
    const places: [where: AvoidHit['where'], lists: string[][]][] = [
      ['ingredients', [texts.ingredients]],
      ["what's in it", texts.actives],
      ['name', [texts.name]],
    ]
    for (const [where, lists] of places) {
      const form = forms.find((one) => lists.some((list) => stands(one, list)))
      if (form) return [{ word: typed.trim(), where, found: form.join(' ') }]
    }
    return []
  })
}

const listed = (words: readonly string[]): string =>
  words.length > 4 ? joinedList([...words.slice(0, 3), `${words.length - 3} more`]) : joinedList(words)

/** Null where nothing was found. */
export function avoidLine(hits: readonly AvoidHit[]): string | null {
  const [hit] = hits
  if (!hit) return null
  const opening = `Your avoid list mentions ${listed(hits.map(({ word }) => word))}`.replace(/\.?$/, '.')
  return `${opening} ${hits.length > 1 ? whereAll(hits) : whereOne(hit)}`
}

function whereAll(hits: readonly AvoidHit[]): string {
  const picked = hits.filter(({ where }) => where === "what's in it").length
  if (picked === hits.length) return "Found in what you picked under What's in it."
  if (picked > 0) return 'Found in what you typed and picked for this product.'
  return hits.every(({ where }) => where === 'ingredients')
    ? 'Found in the ingredients you typed.'
    : 'Found in what you typed for this product.'
}

function whereOne({ word, where, found }: AvoidHit): string {
  if (where === "what's in it") return "It matches what you picked under What's in it."
  const isOther = found !== soughtIn(word).join(' ')
  if (where === 'name') return isOther ? `The name you typed says ${found}.` : "It's in the name you typed."
  return isOther ? `The ingredients you typed say ${found}.` : "It's in the ingredients you typed."
}

/** "Retinol: in Night serum and Eye cream", for each word to avoid that something on the shelf has. */
export function avoidedOnShelf(words: readonly { word: string }[], products: readonly SkinProduct[]): string[] {
  const all = words.map(({ word }) => word)
  const names = new Map<string, string[]>()
  for (const product of products) {
    if (product.toTry || product.archivedAt) continue
    for (const { word } of avoidHits(all, avoidTexts(product))) {
      names.set(word, [...(names.get(word) ?? []), product.name])
    }
  }
  return all.flatMap((typed) => {
    const word = typed.trim()
    const found = names.get(word)
    return found ? [`${within(word.charAt(0).toUpperCase() + word.slice(1))}: in ${joinedList(found)}`] : []
  })
}
