/*
 * Draws a cover as SVG text from nothing but the work's own fields. The id chooses colours and
 * shape, the title is broken into lines, and square covers are a window onto the same tall
 * drawing.
 */
import type { Work } from './works.ts'

/**
 * Seven inks and five shapes share no factor, so 35 successive places give 35 different pairs.
 */
const INKS: [ground: string, shape: string, light: string][] = [
  ['#2F4B4A', '#D98E4A', '#F4E9D4'],
  ['#D9B26F', '#7A3B2E', '#2B2018'],
  ['#7C3F46', '#E2B9A0', '#FBF1E6'],
  ['#E8DFCC', '#3F6B5C', '#22302B'],
  ['#324063', '#E7C07B', '#F5EEDF'],
  ['#A9C0B4', '#C2573F', '#23312B'],
  ['#5B4A6E', '#9FC3B4', '#F6EFE2'],
]

/**
 * Shapes have to stay between 65, where a square cover begins, and the title's first line at 276.
 */
const SHAPES: ((ink: string) => string)[] = [
  (ink) =>
    `<circle cx="150" cy="150" r="74" fill="${ink}"/><circle cx="150" cy="150" r="40" fill="#fff" opacity=".2"/>`,
  (ink) =>
    [0, 1, 2, 3]
      .map((n) => `<path d="M40 ${110 + n * 32}q55 -44 110 0t110 0" stroke="${ink}" stroke-width="11" fill="none"/>`)
      .join(''),
  (ink) =>
    `<path d="M80 232V140a70 70 0 0 1 140 0v92z" fill="${ink}"/><path d="M118 232v-84a32 32 0 0 1 64 0v84z" fill="#000" opacity=".22"/>`,
  (ink) =>
    `<path d="M36 232l74 -128 50 78 32 -44 72 94z" fill="${ink}"/><circle cx="206" cy="96" r="22" fill="${ink}" opacity=".7"/>`,
  (ink) =>
    [0, 1, 2, 3, 4]
      .map(
        (n) =>
          `<rect x="${62 + n * 38}" y="${88 + ((n * 53) % 70)}" width="24" height="${144 - ((n * 53) % 70)}" fill="${ink}"/>`,
      )
      .join(''),
]

/**
 * Enough for text between tags; in an attribute, quotes would have to be replaced too.
 */
const asText = (text: string) => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** The words in lines of so many letters. */
function linesOf(text: string, letters: number): string[] {
  const lines: string[] = []
  for (const word of text.split(' ')) {
    const line = lines.at(-1)
    // The space counts as well: `The Secret` and `Garden` would make 17 of 13 letters, so a new
    // line begins. A longer word stays whole on its own line.
    if (line !== undefined && line.length + word.length < letters) lines[lines.length - 1] = `${line} ${word}`
    else lines.push(word)
  }
  return lines
}

/** A cover of this repository's own, always the same for the same work. Square ones show the middle of it. */
export function drawnCover({ id, title, creator, kind }: Work): string {
  // Ids on a shelf are 7 apart, so the id alone would give the whole shelf one ink. With the
  // quotient each step is 8, which moves on to the next ink.
  const place = Math.floor(id / 7) + id
  const [ground = '', shape = '', light = ''] = INKS[place % INKS.length] ?? []
  const isSquare = ['film', 'series', 'podcast', 'album'].includes(kind)
  // The window runs from 65 to 365. Four title lines end at 357 and fit, while the creator at 408
  // would not.
  const top = isSquare ? 65 : 0
  const lines = linesOf(title.replace(/, Season.*/, ''), 13).slice(0, 4)
  const words = lines.map((line, n) => `<tspan x="150" y="${276 + n * 27}">${asText(line)}</tspan>`).join('')
  const maker = isSquare ? '' : `<text x="150" y="408" font-size="13" opacity=".8">${asText(creator)}</text>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="${isSquare ? 300 : 430}" viewBox="0 ${top} 300 ${isSquare ? 300 : 430}">
<rect width="300" height="430" fill="${ground}"/>${SHAPES[place % SHAPES.length]?.(shape) ?? ''}
<g fill="${light}" text-anchor="middle" font-family="Georgia, serif"><text font-size="25" font-weight="bold">${words}</text>${maker}</g></svg>`
}
