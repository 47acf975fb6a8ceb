import type { NotebookLook } from '@/core/look/notebook'

/** In the order of the picker. A habit stores the names alone. */
export const HABIT_ICONS = [
  { name: 'Target', emoji: '🎯' },
  { name: 'Dumbbell', emoji: '🏋️' },
  { name: 'BookOpen', emoji: '📖' },
  { name: 'Droplet', emoji: '💧' },
  { name: 'Moon', emoji: '🌙' },
  { name: 'Flame', emoji: '🔥' },
  { name: 'Sun', emoji: '☀️' },
  { name: 'Heart', emoji: '❤️' },
  { name: 'Brain', emoji: '🧠' },
  { name: 'Footprints', emoji: '👣' },
  { name: 'Coffee', emoji: '☕' },
  { name: 'Apple', emoji: '🍎' },
  { name: 'Bike', emoji: '🚴' },
  { name: 'Pencil', emoji: '✏️' },
  { name: 'Music', emoji: '🎵' },
  { name: 'Leaf', emoji: '🍃' },
]

export const HABIT_COLORS = [
  { name: 'amber', hex: '#E3741C' },
  { name: 'rose', hex: '#C2656B' },
  { name: 'sky', hex: '#4F8DB5' },
  { name: 'emerald', hex: '#3F8F66' },
  { name: 'violet', hex: '#7C6BBF' },
  { name: 'j-fitness', hex: '#C97A52' },
  { name: 'j-journal', hex: '#9A7BA6' },
  { name: 'action', hex: '#3D978B' },
]

export const habitEmoji = (icon: string | null | undefined): string =>
  HABIT_ICONS.find(({ name }) => name === icon)?.emoji ?? '🎯'

/** "#" and six digits, to which an alpha can be added. Amber follows the look. */
export const habitHex = (look: NotebookLook, color: string | null | undefined): string =>
  (color !== 'amber' && HABIT_COLORS.find(({ name }) => name === color)?.hex) || look.amber

/** The first match decides. Some words are Roman Urdu. */
const ICON_WORDS: [icon: string, words: string][] = [
  ['Droplet', 'water|drink|glass|glasses|paani|pani|hydrate'],
  ['Footprints', 'walk|step|steps|stairs|hike|chal'],
  ['Dumbbell', 'run|gym|push ?ups?|squats?|exercise|workout|lift|plank|sit ?ups?'],
  ['Bike', 'cycle|cycling|bike'],
  ['BookOpen', 'read|reading|book|page|pages|quran|kitab'],
  ['Moon', 'sleep|bed|nap|night|fast|roza'],
  ['Sun', 'wake|morning|sun|sunlight|outside|subah'],
  ['Brain', 'meditat\\w*|mind|breath\\w*|focus|study|learn\\w*|course|parhai'],
  ['Pencil', 'write|writing|journal|notes?|words?|diary'],
  ['Coffee', 'coffee|tea|caffeine|chai'],
  ['Apple', 'fruit|apple|eat|food|vegetables?|veg|cook|lunch|breakfast|snacks?|khana'],
  ['Music', 'music|guitar|piano|sing|instrument|podcast'],
  ['Leaf', 'stretch|yoga|plants?|tidy|clean|dhikr|zikr'],
  ['Heart', 'pray\\w*|namaz|salah|charity|family|friends?|kind|love|call'],
  ['Flame', 'no sugar|quit|stop|smok\\w*|vape'],
]
const ICON_RULES = ICON_WORDS.map(([icon, words]) => ({ icon, test: new RegExp(`\\b(?:${words})\\b`, 'i') }))

/** The icon that a habit's name suggests. */
export const iconForName = (name: string): string | null => ICON_RULES.find(({ test }) => test.test(name))?.icon ?? null
