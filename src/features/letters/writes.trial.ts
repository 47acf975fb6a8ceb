/*
 * Registers one trial of posting a letter: the trial supplies the id and the subject, and
 * everything else in the letter is fixed.
 */
import { tried } from '@/core/data/write-trials'
import { postLetter } from './letters-store'

export default [
  tried('letters.subject', {
    again: 'same',
    make: ({ id, words }) =>
      postLetter({
        id,
        subject: words,
        body: 'The lake froze over night, and we walked across it this morning.',
        toId: null,
        viaLink: true,
        inReplyTo: null,
        stationery: 'cream',
        stamp: 'lamp',
      }),
  }),
]
