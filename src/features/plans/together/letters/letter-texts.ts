/** A short letter from the app for one week of a program's plan. */
export type ProgramLetter = { week: number; title: string; body: string }

const letter = (week: number, title: string, ...paragraphs: string[]): ProgramLetter => ({
  week,
  title,
  body: [...paragraphs, 'Wendlow'].join('\n\n'),
})

/** By the template that a plan was made from, in the order of the weeks. */
export const PROGRAM_LETTERS: Record<string, ProgramLetter[]> = {
  '30-day-fitness': [
    letter(
      1,
      'The first week is the smallest',
      'This week asks for very little, and that is on purpose. Choose a time of day and give it the same ten minutes every day, even when you could do more.',
      "If a day slips by, let it go. Don't add it to tomorrow. You only ever owe one day, the one you are in.",
      'By Sunday the shoes will know the way to the door.',
    ),
    letter(
      2,
      'When it stops being new',
      'Somewhere in this week it turns ordinary. The first excitement is gone, and nothing has taken its place yet. That happens to everybody.',
      'Look at what worked in your first week, the hour or the route or the song, and keep exactly that. Then try one new thing, small enough that you could laugh about it.',
    ),
    letter(
      3,
      'Look how far',
      'Think back to day one for a moment. Then count the days on which you turned up, the short ones too. You did every one of those.',
      'If the plan feels heavy by now, give it a rest of a few days. Its end simply moves, and nothing is lost. A rest is part of the plan. Quitting in a tired hour is not.',
    ),
    letter(
      4,
      'What comes after thirty',
      'The last days are near, and the plan will end. What you do on the morning after is yours to choose. Pick the one part that you would like to keep, and let the others go without guilt.',
      'When you finish, write down honestly how it went. "Partly" is a good answer. It tells you more next time than a kind one would.',
    ),
  ],
  'mindful-month': [
    letter(
      1,
      'Ten minutes is enough',
      'Sit down, set ten minutes, and breathe. Your mind will wander off within the first of them. Notice it, come back, and do that again. Coming back is the whole exercise.',
      'And one small thing for the rest of the day: before you pick up your phone, take three slow breaths. Then pick it up, if you still want to.',
    ),
    letter(
      2,
      'Gratitude without forcing it',
      'If your notes begin to sound alike, make them smaller. Not "my family", but the way your sister laughed on the phone. Not "food", but the first spoon of soup.',
      "Some days there is nothing to be thankful for, and you needn't pretend. On those, write down one thing that was all right. That is enough.",
    ),
    letter(
      3,
      'Past halfway',
      'You have written your halfway reflection, or you are about to. Read it once more and ask what has changed since the first day. It may be as small as a shorter quarrel or a slower breakfast.',
      'If the mornings have been a struggle, the fault is not yours. Move the ten minutes to lunch, or to the edge of the bed at night.',
    ),
    letter(
      4,
      'Keeping what helps',
      'A month is almost over. Ask yourself which part you would miss if it were gone on Monday. Keep that one, and make it small enough for a bad day: two minutes, one breath, one line.',
      'Then write your last reflection. Be honest in it, and be gentle. You would be both with a friend who had tried the same.',
    ),
  ],
}

/** The letters that have come by a day of the plan: one with the first day of each week. */
export const unlockedWeeks = (day: number | null, letters: ProgramLetter[]): ProgramLetter[] =>
  day === null || day < 1 ? [] : letters.filter(({ week }) => week <= Math.floor((day - 1) / 7) + 1)
