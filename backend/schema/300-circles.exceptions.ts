/*
 * Gives the reasons why strangers may make, find and try to join circles, and why some circle
 * tables are left out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

/**
 * Making a circle has two entries, as the procedure both answers and changes a table, and each
 * finding has a name of its own.
 */
export default {
  open: {
    'create_circle_v2(text,text,uuid,text,text,text,text): answers':
      'Everybody may make a circle, and is given its code.',
    'create_circle_v2(text,text,uuid,text,text,text,text): changes circles':
      "The new circle is her own. The trial names it with Amina's id.",
    'join_public_circle(uuid): answers': 'It says "unavailable", of a private circle just as of none.',
    'public_circles(text,integer): answers': 'Public circles are for everybody to find.',
  },
  notCopied: {
    circle_answers: 'Read as circle_prompt_answers',
    circle_away_notes: 'Copied with circle_away',
    circle_bans: "The circle's",
    circle_code_tries: 'Wrong codes of the last minutes',
    circle_nudges: 'Names other people only',
    circle_reads: 'Up to where a chat was read, and nothing that was said',
  },
} satisfies Exceptions
