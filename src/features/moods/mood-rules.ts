import type { MoodFamily } from '@/core/places'

/** The app's mood words, in the order in which every grid shows them. */
export const MOODS = [
  'loved',
  'grateful',
  'happy',
  'strong',
  'motivated',
  'growing',
  'calm',
  'okay',
  'thinking',
  'writing',
  'tired',
  'lazy',
  'anxious',
  'down',
  'frustrated',
  'overwhelmed',
] as const

export type Mood = (typeof MOODS)[number]
export type MoodValence = 'great' | 'good' | 'neutral' | 'low' | 'rough'
export type { MoodFamily }

/** 1 is low, 2 steady, 3 high. */
export type Energy = 1 | 2 | 3

type Look = [emoji: string, label: string, valence: MoodValence, energy: 'high' | 'low' | 'steady']

const LOOKS: Record<Mood, Look> = {
  loved: ['❤️', 'Loved', 'great', 'high'],
  grateful: ['🙏', 'Grateful', 'great', 'low'],
  happy: ['😊', 'Happy', 'great', 'high'],
  strong: ['💪', 'Strong', 'great', 'high'],
  motivated: ['🔥', 'Motivated', 'good', 'high'],
  growing: ['🌱', 'Growing', 'good', 'low'],
  calm: ['😌', 'Calm', 'good', 'low'],
  okay: ['😐', 'Okay', 'neutral', 'steady'],
  thinking: ['🤔', 'Thinking', 'neutral', 'steady'],
  writing: ['📝', 'Writing', 'neutral', 'steady'],
  tired: ['😴', 'Tired', 'low', 'low'],
  lazy: ['🥱', 'Lazy', 'low', 'low'],
  anxious: ['😬', 'Anxious', 'low', 'high'],
  down: ['😔', 'Down', 'rough', 'low'],
  frustrated: ['😤', 'Frustrated', 'rough', 'high'],
  overwhelmed: ['🤯', 'Overwhelmed', 'rough', 'high'],
}

const column = <T>(pick: (look: Look) => T) =>
  Object.fromEntries(MOODS.map((mood) => [mood, pick(LOOKS[mood])])) as Record<Mood, T>

export const MOOD_EMOJI = column(([emoji]) => emoji)
export const MOOD_LABEL = column(([, label]) => label)
export const MOOD_ENERGY = column(([, , , energy]) => energy)

export const VALENCE_COLOR: Record<MoodValence, string> = {
  great: '#F2B66D',
  good: '#7BC5A0',
  neutral: '#9A8FA8',
  low: '#6C86B8',
  rough: '#B5657A',
}

export const VALENCE_LABEL: Record<MoodValence, string> = {
  great: 'great',
  good: 'good',
  neutral: 'okay',
  low: 'low',
  rough: 'rough',
}

export const isMood = (mood: string | null | undefined): mood is Mood => !!mood && Object.hasOwn(LOOKS, mood)

/** A word the app doesn't know reads as neutral. */
export function moodValence(mood: string | null | undefined): MoodValence | null {
  if (!mood) return null
  return isMood(mood) ? LOOKS[mood][2] : 'neutral'
}

export function moodColor(mood: string | null | undefined): string | null {
  const valence = moodValence(mood)
  return valence && VALENCE_COLOR[valence]
}

export const moodEmoji = (mood: string | null | undefined): string | null => (isMood(mood) ? MOOD_EMOJI[mood] : null)

/** Pleasant or not, lively or quiet. An energy that was chosen outweighs the mood's own, but for a steady one. */
export function moodFamily(mood: string | null | undefined, energy?: number | null): MoodFamily | null {
  const valence = moodValence(mood)
  if (!valence || valence === 'neutral' || !isMood(mood)) return valence && 'neutral'
  const side = valence === 'great' || valence === 'good' ? 'pleasant' : 'unpleasant'
  const lively = energy === 3 || (energy !== 1 && MOOD_ENERGY[mood] === 'high')
  return `${side}_${lively ? 'high' : 'low'}`
}
