import type { MoodFamily } from './mood-rules'

export type PromptSlot = 'morning' | 'any' | 'evening'

export const HEAVY_PROMPT = "You don't have to write much. What happened?"

/** For a neutral mood or none, at every hour. */
export const DEFAULT_PROMPTS = [
  "What can't you say out loud today?",
  'What made today lighter?',
  'What are you quietly carrying?',
  'One honest sentence about right now.',
  'What do you want tomorrow-you to remember?',
  'What took courage today?',
]

export const PROMPTS: Record<Exclude<MoodFamily, 'neutral'>, Record<PromptSlot, string[]>> = {
  pleasant_high: {
    morning: [
      'What is the one thing today is for?',
      'Where do you want to spend this energy today?',
      'Is there a plan this energy belongs to?',
      'What would make today a great day?',
      'Who could use some of this good mood today?',
      'What will you start while you feel like this?',
    ],
    any: [
      'What made this possible?',
      'Is there a plan this energy belongs to?',
      'What do you want to remember about this feeling?',
      'Who were you with when it felt this good?',
      'What did you do today that you are proud of?',
      'What is going right, in one honest sentence?',
    ],
    evening: [
      'What went better than you expected?',
      'What made today possible?',
      'What do you want to remember about today?',
      'Who would you thank for today?',
      'What did today teach you?',
      'How do you want tomorrow to start?',
    ],
  },
  pleasant_low: {
    morning: [
      'What would make today a gentle, good day?',
      'What are you looking forward to today?',
      'What do you want to notice today?',
      'Who would you like to see today?',
      'What small thing would make today feel right?',
      'What are you grateful for this morning?',
    ],
    any: [
      'What do you want to keep from today?',
      'Who would you thank for today?',
      'What small thing went right?',
      'Where did you feel calm today?',
      'What are you grateful for right now?',
      'What is quietly growing in your life?',
    ],
    evening: [
      'What do you want to keep from today?',
      'What small thing went right?',
      'Who would you thank for today?',
      'What felt peaceful today?',
      'What are you grateful for tonight?',
      'What did you notice today that you usually miss?',
    ],
  },
  unpleasant_high: {
    morning: [
      'What is worrying you about today?',
      'What is one thing in your control today?',
      'What would make today easier to face?',
      'Name it in one word, then say why.',
      'What can wait until tomorrow?',
      'What would you tell a friend facing this day?',
    ],
    any: [
      "What is in your control right now, and what isn't?",
      'Name it in one word, then say why.',
      'What would you tell a friend feeling this?',
      'What set this off?',
      'What do you need right now?',
      'What would help, even a little?',
    ],
    evening: [
      'What is still on your mind tonight?',
      "What is in your control, and what isn't?",
      'What would you tell a friend feeling this?',
      'What can you let go of before sleep?',
      'Name it in one word, then say why.',
      'What do you need tonight?',
    ],
  },
  unpleasant_low: {
    morning: [
      'What is one small thing you can do today?',
      'What would make this morning a little easier?',
      'What can you put down for today?',
      'One honest sentence about right now.',
      'What do you need today?',
      'Who could you lean on today?',
    ],
    any: [
      'What would make the rest of today a little easier?',
      'One honest sentence about right now.',
      'What is one thing you can put down for today?',
      'What do you need right now?',
      'What is one kind thing you can do for yourself?',
      'What is weighing on you?',
    ],
    evening: [
      'What would make tonight a little easier?',
      'One honest sentence about right now.',
      'What is one thing you can put down for today?',
      'What got you through today?',
      'What do you need tonight?',
      'What was one small thing you managed today?',
    ],
  },
}
