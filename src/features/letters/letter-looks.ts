import { store } from '@/platform/store'

export const STATIONERY = [
  { slug: 'plain', label: 'Plain' },
  { slug: 'cream', label: 'Cream' },
  { slug: 'grid', label: 'Grid' },
  { slug: 'ruled', label: 'Ruled' },
  { slug: 'airmail', label: 'Airmail' },
] as const

export const STAMPS = [
  { slug: 'lamp', label: 'Lamp', emoji: '🪔' },
  { slug: 'moon', label: 'Moon', emoji: '🌙' },
  { slug: 'bird', label: 'Bird', emoji: '🕊️' },
  { slug: 'rose', label: 'Rose', emoji: '🌹' },
  { slug: 'star', label: 'Star', emoji: '✵' },
  { slug: 'ink', label: 'Ink', emoji: '🖋️' },
  { slug: 'leaf', label: 'Leaf', emoji: '🍃' },
  { slug: 'tea', label: 'Tea', emoji: '☕' },
  { slug: 'wave', label: 'Wave', emoji: '🌊' },
  { slug: 'book', label: 'Book', emoji: '📖' },
] as const

/** The paper and the stamp of a letter. */
export type LetterLook = { stationery: string; stamp: string }

export const FIRST_LOOK: LetterLook = { stationery: 'cream', stamp: 'lamp' }

export const stampEmoji = (slug: string | null | undefined): string =>
  (STAMPS.find((stamp) => stamp.slug === slug) ?? STAMPS[0]).emoji

/** A stored look with what this app knows of it; the rest as every letter begins. */
export const knownLook = (stored: Partial<LetterLook> | null): LetterLook => ({
  stationery: STATIONERY.find(({ slug }) => slug === stored?.stationery)?.slug ?? FIRST_LOOK.stationery,
  stamp: STAMPS.find(({ slug }) => slug === stored?.stamp)?.slug ?? FIRST_LOOK.stamp,
})

export type Paper = { bg: string; ink: string; rule: string }

const PAPERS: Record<string, { day: Paper; night: Omit<Paper, 'rule'> }> = {
  plain: { day: { bg: '#FAFAFA', ink: '#2B282C', rule: '#88888822' }, night: { bg: '#22211E', ink: '#E8E4E6' } },
  cream: { day: { bg: '#FBF3E2', ink: '#3A3125', rule: '#C8A96522' }, night: { bg: '#28251E', ink: '#EDE3D1' } },
  grid: { day: { bg: '#F4F7F9', ink: '#28323A', rule: '#7FA3B822' }, night: { bg: '#202120', ink: '#DCE4EA' } },
  ruled: { day: { bg: '#FCFAF6', ink: '#2F2A24', rule: '#8FA9C433' }, night: { bg: '#24231F', ink: '#E6DFD6' } },
  airmail: { day: { bg: '#F7FAFE', ink: '#26303C', rule: '#C0453A22' }, night: { bg: '#21222A', ink: '#DEE6F0' } },
}

/** The colours of a paper, by day or by night. */
export function paperFor(stationery: string, look: { isNight: boolean; line: string }): Paper {
  const paper = (Object.hasOwn(PAPERS, stationery) && PAPERS[stationery]) || (PAPERS.plain as (typeof PAPERS)[string])
  return look.isNight ? { ...paper.night, rule: look.line } : paper.day
}

/** How the last letter looked that was posted on this phone. */
const KEY = 'wendlow:letters:paper:v1'

/** With which paper and stamp a letter begins that has none of its own. */
export async function lastLook(): Promise<LetterLook> {
  const stored = await store.get(KEY).catch(() => null)
  try {
    return knownLook(JSON.parse(stored ?? 'null'))
  } catch {
    return FIRST_LOOK
  }
}

export function keepLook({ stationery, stamp }: LetterLook) {
  store.set(KEY, JSON.stringify({ stationery, stamp })).catch(() => {})
}
