import type { HabitKind } from './kinds-store'

export type HabitIdea = {
  key: string
  name: string
  icon: string
  color: string
  frequency: 'daily' | 'custom_days'
  days?: number[]
  kind: HabitKind
  target?: number
  small?: string
  cue?: string
}

export type HabitIdeaCategory = { key: string; label: string; ideas: HabitIdea[] }

type More = Partial<Pick<HabitIdea, 'days' | 'kind' | 'target' | 'small' | 'cue'>>

const idea = (key: string, name: string, icon: string, color: string, more: More = {}): HabitIdea => ({
  key,
  name,
  icon,
  color,
  frequency: more.days ? 'custom_days' : 'daily',
  kind: 'do',
  ...more,
})

/** Sunday is 0. */
const WEEKDAYS = [1, 2, 3, 4, 5]

export const HABIT_IDEAS: HabitIdeaCategory[] = [
  {
    key: 'move',
    label: 'Move',
    ideas: [
      idea('walk-20', 'Walk 20 minutes', 'Footprints', 'emerald', { small: 'Walk 5 minutes', cue: 'After lunch' }),
      idea('push-ups', '10 push ups', 'Dumbbell', 'j-fitness', { small: '3 push ups', cue: 'When I get up' }),
      idea('stretch', 'Stretch 5 minutes', 'Leaf', 'emerald', { small: 'One stretch', cue: 'When I get up' }),
      idea('steps', '8,000 steps', 'Footprints', 'emerald', { small: 'A short walk outside' }),
      idea('exercise-3', 'Exercise', 'Dumbbell', 'j-fitness', {
        days: [1, 3, 5],
        small: '10 minutes of anything',
        cue: 'After work',
      }),
      idea('cycle', 'Cycle', 'Bike', 'sky', { days: [2, 4, 6], small: 'Ten minutes round the block' }),
      idea('yoga', 'Yoga 15 minutes', 'Leaf', 'violet', { small: 'One pose', cue: 'Before breakfast' }),
      idea('stairs', 'Take the stairs', 'Footprints', 'emerald', { days: WEEKDAYS, small: 'One floor' }),
    ],
  },
  {
    key: 'sleep',
    label: 'Sleep',
    ideas: [
      idea('bed-by-11', 'In bed by 11', 'Moon', 'violet', {
        small: 'In bed by midnight',
        cue: 'Phone on charge at 10:30',
      }),
      idea('no-phone-bed', 'No phone in bed', 'Moon', 'violet', {
        kind: 'avoid',
        cue: 'Phone charges outside the bedroom',
      }),
      idea('up-by-7', 'Up by 7', 'Sun', 'amber', { small: 'Up by 8' }),
      idea('wind-down', 'Wind down 15 minutes', 'Moon', 'violet', {
        small: 'Lights low for 5 minutes',
        cue: 'After dinner',
      }),
      idea('no-late-caffeine', 'No caffeine after 3', 'Coffee', 'j-fitness', { kind: 'avoid' }),
      idea('same-wake', 'Same wake time', 'Sun', 'amber', { small: 'Within an hour of it' }),
      idea('read-before-sleep', 'Read before sleep', 'BookOpen', 'sky', {
        small: 'One page',
        cue: 'When I get into bed',
      }),
    ],
  },
  {
    key: 'food',
    label: 'Food and water',
    ideas: [
      idea('water-8', 'Drink water', 'Droplet', 'sky', {
        kind: 'count',
        target: 8,
        small: '1 glass',
        cue: 'With each meal',
      }),
      idea('fruit', 'Eat a piece of fruit', 'Apple', 'rose', { small: 'A few bites', cue: 'With breakfast' }),
      idea('no-sugary-drinks', 'No sugary drinks', 'Droplet', 'sky', { kind: 'avoid' }),
      idea('cook-home', 'Cook at home', 'Apple', 'j-fitness', { days: [1, 3, 5], small: 'Something simple' }),
      idea('veg-lunch', 'Vegetables with lunch', 'Leaf', 'emerald', { small: 'A handful' }),
      idea('no-late-snacks', 'No snacks after dinner', 'Apple', 'rose', { kind: 'avoid' }),
      idea('breakfast', 'Eat breakfast', 'Coffee', 'amber', { small: 'Something small', cue: 'Before I leave' }),
      idea('eat-slowly', 'Eat slowly', 'Leaf', 'emerald', { small: 'One meal, slowly' }),
    ],
  },
  {
    key: 'mind',
    label: 'Mind',
    ideas: [
      idea('three-lines', 'Write 3 lines', 'Pencil', 'j-journal', { small: 'One line', cue: 'Before bed' }),
      idea('meditate-5', 'Meditate 5 minutes', 'Brain', 'violet', { small: '3 slow breaths', cue: 'After my coffee' }),
      idea('one-good-thing', 'One good thing today', 'Heart', 'rose', { small: 'Say it out loud', cue: 'Before bed' }),
      idea('no-social-noon', 'No social media before noon', 'Brain', 'violet', { kind: 'avoid' }),
      idea('phone-free-walk', 'A walk without my phone', 'Footprints', 'emerald', {
        days: [0, 3],
        small: '5 minutes outside',
      }),
      idea('breathe-2', 'Breathe for 2 minutes', 'Leaf', 'emerald', {
        small: '3 breaths',
        cue: 'When I sit down at work',
      }),
      idea('screens-off', 'Screens off an hour before bed', 'Moon', 'violet', {
        small: 'Screens off 15 minutes before',
      }),
      idea('time-outside', 'Time outside', 'Sun', 'amber', { small: 'Stand outside for a minute' }),
    ],
  },
  {
    key: 'study',
    label: 'Study',
    ideas: [
      idea('read-20', 'Read 20 pages', 'BookOpen', 'sky', { small: '1 page', cue: 'After my coffee' }),
      idea('study-25', 'Study 25 minutes', 'Brain', 'violet', {
        days: WEEKDAYS,
        small: '5 minutes',
        cue: 'After school or work',
      }),
      idea('words-10', 'Learn new words', 'Pencil', 'j-journal', { kind: 'count', target: 10, small: '3 words' }),
      idea('instrument', 'Practise my instrument', 'Music', 'violet', { small: 'Play one piece' }),
      idea('revise', 'Revise my notes', 'Pencil', 'j-journal', { days: WEEKDAYS, small: 'One page of notes' }),
      idea('course-lesson', 'One course lesson', 'Brain', 'violet', { days: [1, 3, 5], small: 'Half a lesson' }),
      idea('write-200', 'Write 200 words', 'Pencil', 'j-journal', { small: '50 words' }),
      idea('podcast', 'Listen and learn', 'Music', 'sky', {
        days: [2, 4],
        small: '10 minutes of it',
        cue: 'On my commute',
      }),
    ],
  },
  {
    key: 'money',
    label: 'Money',
    ideas: [
      idea('note-spending', 'Note what I spend', 'Pencil', 'amber', {
        small: "Just today's biggest",
        cue: 'Before bed',
      }),
      idea('no-impulse', 'No impulse buys', 'Target', 'rose', { kind: 'avoid', cue: 'Wait a day before buying' }),
      idea('save-a-little', 'Put a little aside', 'Target', 'emerald', { days: [5], small: 'Any amount' }),
      idea('check-balance', 'Check my balance', 'Target', 'sky', { days: [0], small: 'A quick look' }),
      idea('pack-lunch', 'Pack my lunch', 'Apple', 'j-fitness', { days: WEEKDAYS, small: 'Bring a snack' }),
      idea('no-takeaway', 'No takeaway', 'Apple', 'rose', { days: WEEKDAYS, kind: 'avoid' }),
    ],
  },
  {
    key: 'faith',
    label: 'Faith',
    ideas: [
      idea('pray-on-time', 'Pray on time', 'Heart', 'emerald', { small: 'One prayer on time' }),
      idea('read-quran', 'Read a little Quran', 'BookOpen', 'emerald', { small: 'One verse', cue: 'After Fajr' }),
      idea('morning-dhikr', 'Morning remembrance', 'Leaf', 'emerald', { small: 'One minute', cue: 'After waking' }),
      idea('charity', 'Give in charity', 'Heart', 'rose', { days: [5], small: 'A kind word counts' }),
      idea('fast-mon-thu', 'Fast', 'Moon', 'violet', { days: [1, 4], small: 'Rest is fine too' }),
      idea('night-prayer', 'A quiet prayer before sleep', 'Moon', 'violet', { small: 'A short one' }),
    ],
  },
  {
    key: 'people',
    label: 'People and home',
    ideas: [
      idea('call-family', 'Call family', 'Heart', 'rose', { days: [0], small: 'Send a message' }),
      idea('message-friend', 'Message a friend', 'Heart', 'rose', { days: [3], small: 'Send a photo' }),
      idea('tidy-10', 'Tidy for 10 minutes', 'Leaf', 'emerald', { small: 'Put 5 things away', cue: 'After dinner' }),
      idea('make-bed', 'Make my bed', 'Sun', 'amber', { small: 'Pull the cover up', cue: 'When I get up' }),
      idea('water-plants', 'Water the plants', 'Droplet', 'emerald', { days: [0, 3], small: 'One plant' }),
      idea('kind-word', 'A kind word to someone', 'Heart', 'rose', { small: 'A thank you' }),
      idea('time-kids', 'Play with the kids', 'Heart', 'amber', { small: 'Five minutes, phone away' }),
      idea('dishes', 'Dishes before bed', 'Droplet', 'sky', { small: 'Just the cups' }),
    ],
  },
]
