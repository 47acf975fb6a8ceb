import type { PlanType } from '@/features/plan-rows/plan-looks'

/** Something to do on every day of a plan: a habit with its looks, or a task a day. */
export type DailyItem = { text: string; icon: string; color: string }

export type PlanTemplate = {
  /** Stored with the plan: cohorts and letters go by it. */
  id: string
  title: string
  description: string
  type: PlanType
  days: number
  /** The part of its sample lines' text keys. They are shown as examples, and never filled in. */
  lines: string
  daily: DailyItem[]
  /** Tasks by the plan's day. */
  dated: Record<number, string>
}

const daily = (text: string, icon: string, color: string): DailyItem => ({ text, icon, color })

export const PLAN_TEMPLATES: PlanTemplate[] = [
  {
    id: '30-day-fitness',
    title: '30-day foundation',
    description: 'A gentle 30-day ramp that builds a daily movement habit.',
    type: 'fitness',
    days: 30,
    lines: 'foundation',
    daily: [
      daily('Move for 20 minutes', 'Footprints', 'j-fitness'),
      daily('Drink 2 L of water', 'Droplet', 'sky'),
      daily('10 min stretch before bed', 'Moon', 'violet'),
    ],
    dated: {
      7: 'Week 1 check-in: write what felt hard + what got easier',
      14: 'Try a new exercise today',
      21: 'Take a progress photo',
      30: 'Reflect and celebrate',
    },
  },
  {
    id: '75-hard',
    title: '75-hard inspired',
    description: 'Two workouts a day, read 10 pages, gallon of water, strict diet, progress photo.',
    type: 'fitness',
    days: 75,
    lines: 'hard',
    daily: [
      daily('45-min indoor workout', 'Dumbbell', 'j-fitness'),
      daily('45-min outdoor workout', 'Sun', 'amber'),
      daily('Read 10 pages (non-fiction)', 'BookOpen', 'sky'),
      daily('Drink 1 gallon (3.8 L) of water', 'Droplet', 'sky'),
      daily('Stick to your chosen diet with no cheat meals or alcohol', 'Apple', 'emerald'),
      daily('Progress photo', 'Target', 'rose'),
    ],
    dated: {},
  },
  {
    id: 'mindful-month',
    title: 'Mindful month',
    description: '30 days of gentle meditation + reflection. A calm-first morning routine.',
    type: 'wellness',
    days: 30,
    lines: 'mindful',
    daily: [
      daily('10-min meditation', 'Brain', 'violet'),
      daily("Write 3 things you're grateful for", 'Heart', 'rose'),
      daily('No phone for the first 30 minutes after waking', 'Sun', 'amber'),
    ],
    dated: { 15: "Halfway reflection: what's changed?", 30: 'Final reflection + what to continue' },
  },
  {
    id: 'nano-writing',
    title: '30-day writer',
    description: 'Write every day for a month. Targets 500 words daily.',
    type: 'journaling',
    days: 30,
    lines: 'writer',
    daily: [daily('Write at least 500 words', 'Pencil', 'j-journal')],
    dated: {
      7: 'Share one piece with a friend for feedback',
      14: "Reread what you've written so far",
      30: 'Finish a complete draft or chapter',
    },
  },
  {
    id: 'learning-sprint',
    title: '60-day learning sprint',
    description: 'Focused deep work on one topic. Build a small project by the end.',
    type: 'learning',
    days: 60,
    lines: 'learning',
    daily: [
      daily('30 min of study / practice', 'Brain', 'sky'),
      daily('Take one note summarising what you learned', 'Pencil', 'j-journal'),
    ],
    dated: {
      14: 'Pick a concrete project to build',
      30: 'Midway review: adjust scope if needed',
      45: 'Ship a first version of your project',
      60: 'Public write-up of what you learned',
    },
  },
  {
    id: '90-day-business',
    title: '90-day builder',
    description: 'Launch a small business idea in 90 days. Talk to users, ship the MVP, iterate.',
    type: 'business',
    days: 90,
    lines: 'builder',
    daily: [daily('Spend 1 hour building or learning', 'Target', 'amber')],
    dated: {
      1: "Write down the idea + who it's for",
      7: 'Talk to 5 potential users this week',
      30: 'Ship a v0 (anything, even ugly)',
      60: 'Get 10 paying / committed users',
      90: 'Decide: double down, pivot, or park',
    },
  },
]
