import type { IconName } from '@/ui/icon'
import type { RoutineKind, RoutinePart } from './routine-rules'

/** The first line with a word of a title gives its icon. A word with an ellipsis stands for all that begin so. */
const WORDS: [words: string, icon: IconName][] = [
  ['wudu, wudhu, wuzu, ablution', 'water-outline'],
  ['quran, qur an, surah, surat, tilawat', 'book-outline'],
  ['dua, duas, dhikr, zikr, adhkar, azkar, tasbih, tasbeeh', 'heart-outline'],
  [
    'pray, prays, prayer, prayers, praying, salah, salat, salaah, namaz, nimaz, tahajjud, taraweeh, tarawih',
    'moon-outline',
  ],
  ['charity, sadaqah, sadqa, sadaqa, zakat', 'gift-outline'],
  ['suhoor, sehri, sahur, iftar', 'restaurant-outline'],
  ['sunscreen, sunblock, spf…', 'sunny-outline'],
  ['wash face, wash my face, wash your face, face wash, cleans…, facewash', 'water-outline'],
  ['makeup, make up', 'color-wand-outline'],
  ['eye cream, eye gel', 'eye-outline'],
  ['moisturis…, moisturiz…, lotion', 'hand-left-outline'],
  ['serum, serums, retinol, retinoid, treatment, toner, niacinamide', 'eyedrop-outline'],
  ['exfoliat…, scrub', 'sparkles-outline'],
  ['face mask, sheet mask, mask', 'happy-outline'],
  ['brush…, teeth, tooth, floss…, mouthwash', 'brush-outline'],
  ['plant, plants, garden…', 'leaf-outline'],
  ['dog, dogs, cat, cats, pet, pets', 'paw-outline'],
  ['coffee, tea, chai', 'cafe-outline'],
  ['breakfast', 'egg-outline'],
  ['lunch, dinner, meal, meals, cook…, eat', 'restaurant-outline'],
  ['snack, snacks, fruit', 'nutrition-outline'],
  ['water, drink…, hydrat…', 'water-outline'],
  ['vitamin…, supplement…, medicine…, meds, pill, pills, tablet, tablets', 'medkit-outline'],
  ['shower…, bath, bathe', 'rainy-outline'],
  ['stretch…, yoga, mobility', 'body-outline'],
  ['walk…', 'walk-outline'],
  ['run, runs, running, jog…', 'footsteps-outline'],
  ['bike, cycle, cycling', 'bicycle-outline'],
  ['bag, bags, backpack, school bag', 'bag-handle-outline'],
  ['clothes, dress, dressed, outfit, uniform, pyjamas, pajamas', 'shirt-outline'],
  ['gym, workout, work out, exercise, lift, lifting, weights, training', 'barbell-outline'],
  ['meditat…, breath…, breathe', 'flower-outline'],
  ['grocer…, shopping', 'cart-outline'],
  ['read, reading, book, books, story, stories', 'library-outline'],
  ['journal…, diary, write, writing', 'journal-outline'],
  ['plan, plans, planning, planner, to do, todo, todos, list', 'list-outline'],
  ['calendar, schedule, week, weekly', 'calendar-outline'],
  ['sleep…, bed, bedtime, nap, lights out', 'bed-outline'],
  ['phone, phones, screen, screens', 'phone-portrait-outline'],
  ['key, keys, wallet', 'key-outline'],
  ['lock, locks, door, doors', 'lock-closed-outline'],
  ['laundry, washing', 'basket-outline'],
  ['tidy, clean, cleaning, declutter', 'sparkles-outline'],
  ['bin, bins, trash, rubbish, garbage', 'trash-outline'],
  ['call, family, parents, mum, mom, dad', 'call-outline'],
  ['email, emails, inbox, messages', 'mail-outline'],
  ['weather, umbrella', 'umbrella-outline'],
  ['photo, photos, picture, selfie', 'camera-outline'],
  ['alarm, wake, waking', 'alarm-outline'],
  ['sun, sunlight, daylight, curtains, outside', 'sunny-outline'],
  ['music, podcast, headphones', 'headset-outline'],
  ['fajr, dhuhr, zuhr, asr, maghrib, isha', 'moon-outline'],
  ['pack, packed, packing', 'bag-handle-outline'],
]

const RULES = WORDS.map(([words, icon]) => {
  const each = words.split(', ').map((word) => word.replace('…', '\\w*'))
  return [new RegExp(`\\b(?:${each.join('|')})\\b`), icon] as const
})

/** Letters and numbers with single spaces. An apostrophe joins what stands around it. */
const plain = (title: string): string =>
  title
    .toLowerCase()
    .replace(/['`\u2018\u2019\u02BC]/g, '')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

const byWords = (text: string): IconName | null => RULES.find(([rule]) => rule.test(text))?.[1] ?? null

export type StepGroup = RoutinePart | 'skincare' | 'faith'

export const LIBRARY_GROUPS: { key: StepGroup; label: string }[] = [
  { key: 'morning', label: 'Morning' },
  { key: 'evening', label: 'Evening' },
  { key: 'anytime', label: 'Any time' },
  { key: 'skincare', label: 'Skincare' },
  { key: 'faith', label: 'Faith' },
]

export type LibraryStep = { title: string; icon: IconName; minutes: number; group: StepGroup }

/** An icon is named where the title's words wouldn't give the right one. */
const group = (key: StepGroup, steps: [title: string, minutes: number, icon?: IconName][]): LibraryStep[] =>
  steps.map(([title, minutes, icon = byWords(plain(title)) ?? 'ellipse-outline']) => ({
    title,
    icon,
    minutes,
    group: key,
  }))

/** The ready-made steps that the editor offers. */
export const LIBRARY: LibraryStep[] = [
  ...group('morning', [
    ['Glass of water', 1],
    ['Open the curtains', 1],
    ['Make the bed', 2],
    ['Brush teeth', 2],
    ['Wash face', 2],
    ['Shower', 10],
    ['Wash and dress', 10],
    ['Stretch', 5],
    ['Breakfast', 15],
    ['Coffee or tea', 5],
    ['Take vitamins', 1],
    ['Pick the one thing today is for', 2, 'flag-outline'],
    ['Plan the day', 5],
    ['Morning walk', 15],
    ['Pack my bag', 3],
    ['Keys, phone, wallet', 1, 'key-outline'],
    ['Pack lunch', 5, 'fast-food-outline'],
  ]),
  ...group('evening', [
    ['Ten minute tidy', 10],
    ["Set out tomorrow's things", 5, 'shirt-outline'],
    ['Screens away', 1],
    ["Write tonight's page", 10],
    ['Read', 15],
    ['Brush and floss', 3],
    ['Lock up', 2],
    ['Lights out', 1],
    ['Bath time', 15],
    ['Pyjamas on', 5],
    ['Bedtime story', 10, 'book-outline'],
    ['Say goodnight', 2, 'heart-outline'],
  ]),
  ...group('anytime', [
    ['Walk', 20],
    ['Run', 30],
    ['Gym', 45],
    ['Workout at home', 20, 'fitness-outline'],
    ['Meditate', 10],
    ['Fill water bottle', 1],
    ['Take medicine', 1],
    ['Call family', 10],
    ['Water the plants', 5],
    ['Laundry', 15],
    ['Change the sheets', 10, 'bed-outline'],
    ['Plan the week', 10, 'calendar-outline'],
    ['Grocery list', 5],
    ['Prep meals', 30],
    ['Gym clothes', 2],
    ['Gym shoes', 1, 'footsteps-outline'],
  ]),
  ...group('skincare', [
    ['Remove sunscreen or makeup', 1, 'color-wand-outline'],
    ['Cleanse', 1],
    ['Toner', 1, 'flask-outline'],
    ['Serum or treatment', 1],
    ['Eye cream', 1],
    ['Moisturise', 1],
    ['Sunscreen', 1],
    ['Exfoliate', 2],
    ['Face mask', 10],
  ]),
  ...group('faith', [
    ['Wudu', 3],
    ['Pray Fajr', 10],
    ['Pray Dhuhr', 10],
    ['Pray Asr', 10],
    ['Pray Maghrib', 10],
    ['Pray Isha', 15],
    ['Read Quran', 10],
    ['Morning adhkar', 5],
    ['Evening adhkar', 5],
    ['Make dua', 3, 'hand-right-outline'],
    ['Read Surah Al Mulk', 5],
    ['Suhoor', 20],
    ['Give in charity', 2],
  ]),
]

const ICON_OF_TITLE = new Map(LIBRARY.map(({ title, icon }) => [plain(title), icon]))

/** The icon of a step's title, or null. */
export function stepIcon(title: string): IconName | null {
  const text = plain(title)
  return ICON_OF_TITLE.get(text) ?? byWords(text)
}

export const hasStepIcon = (title: string): boolean => stepIcon(title) !== null

const MARKS: Record<string, IconName> = {
  '☀️': 'sunny-outline',
  '☀': 'sunny-outline',
  '🌅': 'partly-sunny-outline',
  '🌙': 'moon-outline',
  '✨': 'sparkles-outline',
  '🧴': 'flask-outline',
  '🧘': 'body-outline',
  '📖': 'book-outline',
  '🏃': 'walk-outline',
  '☕': 'cafe-outline',
  '💧': 'water-outline',
  '🛁': 'water-outline',
  '🌿': 'leaf-outline',
  '🎒': 'briefcase-outline',
  '🏋️': 'barbell-outline',
  '🏋': 'barbell-outline',
  '🧺': 'basket-outline',
  '🧸': 'happy-outline',
  '🍲': 'restaurant-outline',
}

/** The icon that stands for a routine's emoji, or null. */
export function routineIcon(emoji: string | null): IconName | null {
  const mark = emoji?.trim() ?? ''
  return Object.hasOwn(MARKS, mark) ? (MARKS[mark] ?? null) : null
}

/** The groups that suit a routine, and those behind "more". */
export function pickerKinds(
  kind: RoutineKind | RoutinePart,
  faithOn: boolean,
): { first: StepGroup[]; more: StepGroup[] } {
  const all = LIBRARY_GROUPS.map(({ key }) => key).filter((key) => faithOn || key !== 'faith')
  const wanted = (key: StepGroup) => key === kind || key === 'faith'
  return { first: all.filter(wanted), more: all.filter((key) => !wanted(key)) }
}
