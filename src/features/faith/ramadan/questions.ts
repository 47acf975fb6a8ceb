/** Asked once a night, for a private answer. */
export type RamadanQuestion = {
  /** Stored with each answer: never given to another question. */
  id: number
  text: string
  /** It touches loss or absence. */
  tender: boolean
}

type Row = [id: number, text: string, tender?: true]
const asked = (rows: Row[]): RamadanQuestion[] => rows.map(([id, text, tender = false]) => ({ id, text, tender }))

/** By night. */
export const QUESTIONS = asked([
  [1, 'What do you hope this month will be for you?'],
  [2, 'What was the first thing you tasted at iftar today?'],
  [3, 'Who did you think of today?'],
  [4, 'What was quiet today?'],
  [5, 'What was hard today, and what helped?'],
  [6, 'Which small thing are you thankful for tonight?'],
  [7, 'What did you read or hear that stayed with you?'],
  [8, 'Who cooked, and what was on the table?'],
  [9, 'What would you like to do a little more slowly?'],
  [10, 'What do you remember of Ramadan when you were a child?', true],
  [11, 'Where did you find patience today?'],
  [12, 'Who is at your table this year, and who is not?', true],
  [13, 'What did you give today, or would like to give?'],
  [14, 'What surprised you about yourself this week?'],
  [15, 'Half the month is behind you. What has it been like so far?'],
  [16, 'Which moment of today would you keep?'],
  [17, 'Who made your day easier?'],
  [18, 'What would you like to let go of?'],
  [19, 'What does the hour before iftar look like where you are?'],
  [20, 'Which words do you keep coming back to?'],
  [21, 'The last ten nights begin. What do you want to make room for?'],
  [22, 'Whom would you like to forgive, or to ask?'],
  [23, 'Who is no longer here, and what would you tell them tonight?', true],
  [24, 'What gave you strength today?'],
  [25, 'What are you learning to live with?'],
  [26, 'What did you notice outside tonight?'],
  [27, 'If this were the night, what would you ask for?'],
  [28, 'What do you want to carry on with after this month?'],
  [29, 'Eid is near. What are you looking forward to?'],
  [30, 'How would you tell this month in one line?'],
])

/** They stand in for the tender ones on a hard day. */
export const SPARE_QUESTIONS = asked([
  [31, 'Which corner of your home do you like best in the evening?'],
  [32, 'What made you smile this evening?'],
  [33, 'Which kind word did you hear or say today?'],
])
