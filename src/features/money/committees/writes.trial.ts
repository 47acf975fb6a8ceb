/*
 * Describes a trial of writing a committee's name: the given words become the name, the other
 * terms stay fixed.
 */
import { tried } from '@/core/data/write-trials'
import { addCommittee } from './committees-store'

const crew = { contributionMinor: 500000, currency: 'PKR', members: 6, every: 'month', myTurn: null } as const

export default [
  tried('money_committees.name', {
    again: 'same',
    make: ({ uid, id, words, today }) => addCommittee(uid, id, { ...crew, name: words, startsOn: today }),
  }),
]
